import { expect, test } from 'vitest';
import { RequestKeys } from './request_keys.ts';

test('a key is remembered for a day, then gives its memory back', async () => {
  let now = 0;
  let runs = 0;
  const keys = new RequestKeys(() => now);
  const ask = (key: string) => keys.once('ana', key, () => ++runs);
  expect([await ask('first'), await ask('first')]).toEqual([1, 1]);
  now = 23 * 60 * 60_000;
  expect([await ask('first'), await ask('second')]).toEqual([1, 2]);
  now = 25 * 60 * 60_000;
  await ask('third');
  expect(keys.read()).toEqual([
    ['ana second', 2],
    ['ana third', 3],
  ]);
});
