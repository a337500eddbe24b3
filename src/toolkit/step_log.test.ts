import { expect, test } from 'vitest';
import { logFailure, logStep, recentSteps } from './step_log.ts';

const lines = () => recentSteps().replace(/^\S+ /gm, '').split('\n');

test('logs the type of an error, but never its message', async () => {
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

test('is limited in size, and counts repeated steps in one entry', () => {
  for (let i = 0; i < 300; i++) logStep(`step ${i}`);
  for (let i = 0; i < 300; i++) logStep('again');
  expect(lines()).toHaveLength(200);
  expect(lines().slice(-2)).toEqual(['step 299', 'again × 300']);
});
