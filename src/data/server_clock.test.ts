import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServerClock } from './server_clock.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['performance', 'Date'] }));
afterEach(() => void vi.useRealTimers());

const noon = Date.parse('2026-05-01T12:00:00Z');
const at = (seconds: number) => new Date(noon + seconds * 1000).toISOString();

test.each([
  { isMonotonic: true, afterOlder: 10 },
  { isMonotonic: false, afterOlder: 3 },
])(
  'the time advances between responses, and with isMonotonic=$isMonotonic an older response leaves it at $afterOlder s',
  (example) => {
    const clock = new ServerClock(example);
    expect(clock.sync('soon')).toBe(false);
    expect(clock.now).toBeUndefined();
    clock.sync(at(0));
    vi.advanceTimersByTime(10_000);
    // Changing the device's clock has no effect.
    vi.setSystemTime(0);
    expect(clock.now).toBe(noon + 10_000);
    clock.sync(at(3));
    expect(clock.now).toBe(noon + example.afterOlder * 1000);
    clock.sync(at(60));
    expect(clock.now).toBe(noon + 60_000);
  },
);
