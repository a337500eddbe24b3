import { expect, onTestFinished, test, vi } from 'vitest';
import { day } from '../../contract/durations.ts';
import { callAt } from './call_at.ts';

test.each([
  ['in a minute', 60_000],
  ['later than a timer can wait', 60 * day],
])('a function is called on time and only once: %s', (_, delay) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const run = vi.fn();
  // The server's clock, which is ahead of the device's and has fractions.
  const now = () => Date.now() + 5_000.4;
  callAt(now() + delay, run, now);
  vi.advanceTimersByTime(delay - 1);
  expect(run).not.toHaveBeenCalled();
  vi.advanceTimersByTime(day);
  expect(run).toHaveBeenCalledOnce();
});
