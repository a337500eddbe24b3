import { expect, test } from 'vitest';
import { IdempotencyKeys } from './idempotency_keys.ts';

test('a key is stored for a day, together with its order', async () => {
  let now = 0;
  let runs = 0;
  const keys = new IdempotencyKeys(() => now, 3);
  const ask = (key: string, order = 'rose', who = 'ana') => keys.once(who, key, order, () => ++runs);
  expect([await ask('first'), await ask('first')]).toEqual([1, 1]);
  await expect(ask('first', 'castle')).rejects.toMatchObject({ status: 409, code: 'REQUEST_KEY_REUSED' });
  now = 23 * 60 * 60_000;
  expect([await ask('first'), await ask('second')]).toEqual([1, 2]);
  now = 25 * 60 * 60_000;
  expect(await ask('first')).toBe(3);
  // If there are too many keys, the user with the most loses the oldest ones.
  for (const key of ['a', 'b', 'c', 'd']) await ask(key, 'rose', 'bia');
  expect([await ask('first'), await ask('a', 'rose', 'bia')]).toEqual([3, 8]);
});

test('many users who have one key each don’t make every request search all keys', async () => {
  const keys = new IdempotencyKeys(() => 0, 100);
  for (let user = 0; user < 102; user++) await keys.once(`${user}`, 'key', '', () => user);
  expect([...keys.known.keys()]).toEqual(Array.from({ length: 91 }, (_, index) => `${index + 11} key`));
});

test('many requests of one user delete hardly any keys of others', async () => {
  const keys = new IdempotencyKeys(() => 0, 100);
  for (let user = 0; user < 89; user++) await keys.once(`${user}`, 'key', '', () => user);
  for (let key = 0; key < 200; key++) await keys.once('ana', `${key}`, '', () => key);
  expect([...keys.known.keys()].filter((name) => !name.startsWith('ana'))).toHaveLength(89);
});

test('a user who sends many requests never pays again for a repeated one', async () => {
  let paid = 0;
  const keys = new IdempotencyKeys(
    () => 0,
    3,
    () => paid,
  );
  const pay = () => keys.once('ana', 'gift', '', () => ++paid);
  await pay();
  for (let message = 0; message < 10; message++) await keys.once('ana', `${message}`, '', () => message);
  expect([await pay(), paid]).toEqual([1, 1]);
});

test.each([undefined, 7, '', 'a'.repeat(101), 'a\0b', 'a\ud83d', 'a\n'])('%j is no idempotency key', async (key) => {
  const keys = new IdempotencyKeys(() => 0, 3);
  await expect(keys.once('ana', key, '', () => 1)).rejects.toMatchObject({ status: 422 });
});
