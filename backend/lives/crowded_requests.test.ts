import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { waitForTurn } from './crowded_requests.ts';

test('other requests get a response while those of a crowd wait', async () => {
  let continued = 0;
  const crowd = Array.from({ length: 500 }, () => waitForTurn().then(() => (continued += 1)));
  await nextTurn();
  await nextTurn();
  expect(continued).toBeLessThan(100);
  await Promise.all(crowd);
});
