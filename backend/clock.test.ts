import { expect, test, vi } from 'vitest';
import { Clock } from './clock.ts';

test('hundreds of thousands of tasks can wait, and due tasks run in order', async () => {
  const clock = new Clock();
  const done: string[] = [];
  for (let count = 0; count < 200_000; count++) clock.after(3_600_000 + count, () => {});
  clock.after(30, () => done.push('second'));
  clock.after(20, () => done.push('first'));
  clock.after(10, () => done.push('never'))();
  await vi.waitFor(() => expect(done).toEqual(['first', 'second']));
  clock.after(7_200_000, () => done.push('last'));
  clock.shift(7_200_000);
  expect(done).toEqual(['first', 'second', 'last']);
  clock.stop();
});
