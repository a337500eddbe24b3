import { afterEach, describe, expect, test, vi } from 'vitest';
import { DemoRoom } from './demo_room.ts';

afterEach(() => vi.useRealTimers());

describe('a live of the demonstration', () => {
  const readAt = new Date('2026-12-30T15:00:00Z');
  const secondsLater = (seconds: number) => new Date(readAt.getTime() + seconds * 1000);
  const serverNow = '2026-12-30T12:00:00Z';

  function room(endsAt: string) {
    vi.useFakeTimers({ now: readAt });
    return new DemoRoom({ serverNow, endsAt });
  }

  test.each([
    ['2026-12-30T12:05:00Z', 10.2, 290],
    ['2026-12-30T12:05:00Z', -3600, 300],
    ['2026-12-30T12:05:00Z', 301, 0],
    ['2027-01-02T12:00:00Z', 0, 86_400],
  ])('that ends at %s has, %d seconds later, %d left', (endsAt, elapsed, left) => {
    expect(room(endsAt).remainingAt(secondsLater(elapsed))).toBe(left);
  });

  test("keeps its estimate of the server's clock when it is written to JSON and read again", () => {
    const original = room('2026-12-30T12:05:00Z');
    vi.setSystemTime(secondsLater(60));
    const copy = new DemoRoom(original.toJson());
    expect(copy.remainingAt(secondsLater(90))).toBe(original.remainingAt(secondsLater(90)));
  });
});
