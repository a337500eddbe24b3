import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HeartBatches } from './heart_batches.ts';
import type { LiveLikeEffect, LiveLikeStyle } from './live_like_effects.ts';

const styles: Record<string, LiveLikeStyle> = { s: 'standard', g: 'golden', L: 'legendary' };
let count: number;
let batches: HeartBatches;
let effects: LiveLikeEffect[];

beforeEach(() => {
  vi.useFakeTimers();
  count = 0;
  effects = [];
  batches = new HeartBatches();
});
afterEach(() => void vi.useRealTimers());

/** Each letter stands for a heart of that style. Their ids count up from 1. */
function come(letters: string, resetCount = 1): void {
  const fresh = [...letters].map((letter) => ({
    id: String(++count),
    roomId: 'room',
    style: styles[letter]!,
    createdAt: Date.now(),
    highlightQueued: undefined,
  }));
  effects = [...effects, ...fresh].slice(-12);
  batches.follow({ effects, resetCount });
}
const flying = () => batches.batch.map(({ id }) => id).join();

test.each([
  ['three fly together, the fourth after them', 'gggg', ['1,2,3', 1800, '4', 1800, '']],
  ['a supreme heart waits for its turn and flies alone', 'ssLs', ['1,2', 1800, '3', 3000, '4', 1800, '']],
  ['of seven at once the newest six are shown', 'sssssss', ['2,3,4', 1800, '5,6,7', 1800, '']],
  ['a heart that has waited for more than 8 seconds is not shown', 'LLLL', ['1', 3000, '2', 3000, '3', 3000, '']],
])('%s', (_, letters, course) => {
  come(letters);
  for (const step of course) {
    if (typeof step === 'string') {
      expect(flying()).toBe(step);
    } else {
      vi.advanceTimersByTime(step - 1);
      expect(flying()).not.toBe('');
      vi.advanceTimersByTime(1);
    }
  }
  expect(vi.getTimerCount()).toBe(0);
});

test("hearts that arrive while the room isn't visible are never shown, and none is shown twice", () => {
  come('ss');
  batches.setWatched(false);
  expect(flying()).toBe('');
  come('L');
  batches.setWatched(true);
  come('');
  expect(flying()).toBe('');
  come('s');
  expect(flying()).toBe('4');
});

test('a new visit removes flying and queued hearts', () => {
  come('ssss');
  effects = [];
  come('g', 2);
  expect(flying()).toBe('5');
  batches.clear();
  expect([flying(), vi.getTimerCount()]).toEqual(['', 0]);
});
