import { expect, test } from 'vitest';
import { logFailure, logStep, recentSteps } from './step_log.ts';

const lines = () => recentSteps().replace(/^\S+ /gm, '').split('\n');

test('tells the last steps and of what kind a failure was, never what it says', async () => {
  logStep('socket: ready');
  await Promise.reject(new TypeError('https://orvik.test?ticket=secret')).catch(logFailure('socket: lost'));
  logStep('live: failed', Object.assign(new Error('Ana já saiu.'), { code: 'LIVE_GONE', status: 410 }));
  logStep('live: failed', 'Ana');
  expect(lines()).toEqual([
    'socket: ready',
    'socket: lost (TypeError)',
    'live: failed (Error LIVE_GONE 410)',
    'live: failed (string)',
  ]);
});

test('stays small, and a step that repeats itself pushes nothing out', () => {
  for (let i = 0; i < 300; i++) logStep(`step ${i}`);
  for (let i = 0; i < 300; i++) logStep('again');
  expect(lines()).toHaveLength(200);
  expect(lines().slice(-2)).toEqual(['step 299', 'again × 300']);
});
