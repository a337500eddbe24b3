import { expect, test } from 'vitest';
import { RequestKeys } from './request_keys.ts';

test('a key is remembered for a day, for what it was first used for', async () => {
  let now = 0;
  let runs = 0;
  const keys = new RequestKeys(() => now, 3);
  const ask = (key: string, order = 'rose') => keys.once('ana', key, order, () => ++runs);
  expect([await ask('first'), await ask('first')]).toEqual([1, 1]);
  await expect(ask('first', 'castle')).rejects.toMatchObject({ status: 409, code: 'REQUEST_KEY_REUSED' });
  now = 23 * 60 * 60_000;
  expect([await ask('first'), await ask('second')]).toEqual([1, 2]);
  now = 25 * 60 * 60_000;
  expect(await ask('first')).toBe(3);
  // The oldest go when there are too many.
  for (const key of ['third', 'fourth']) await ask(key);
  expect([await ask('first'), await ask('second')]).toEqual([3, 6]);
});
