import { expect, test, vi } from 'vitest';
import { LiveMessage } from '../../people/live_message.ts';
import { GiftPlaybackQueue } from './gift_queue.ts';

const now = Date.parse('2026-12-30T12:00:00Z');
const gift = (id: string, age = 0) =>
  new LiveMessage({ id, type: 'gift', createdAt: new Date(now - age).toISOString() });

function playAll(queue: GiftPlaybackQueue): string[] {
  const played: string[] = [];
  while (queue.current) {
    played.push(queue.current.id);
    queue.complete(queue.current.id);
  }
  return played;
}

test('gifts play once, in the order in which they were sent, and only while recent', () => {
  const queue = new GiftPlaybackQueue(() => {});
  queue.pausePromotion(true);
  for (const message of [gift('10'), gift('9'), gift('10'), gift('8', 15_000), gift('7', 15_001), gift('6', -5_001)]) {
    expect(queue.observe(message, true, now)).toBe(true);
  }
  queue.observe(gift('5'), false, now);
  queue.observe(gift('5'), true, now);
  queue.observe(gift('4', 60_000), true);
  expect(queue.current).toBeUndefined();
  queue.pausePromotion(false);
  expect(playAll(queue)).toEqual(['4', '8', '9', '10']);
});

test('a full queue drops new gifts without marking them as seen, and requests them when there is space', async () => {
  const onResync = vi.fn();
  const queue = new GiftPlaybackQueue(onResync);
  for (let id = 0; id < 256; id++) queue.observe(gift(String(id)), true, now);
  expect(queue.observe(gift('999'), true, now)).toBe(false);
  queue.complete('0');
  expect(onResync).not.toHaveBeenCalled();
  await Promise.resolve();
  expect(onResync).toHaveBeenCalledTimes(1);
  expect(queue.observe(gift('999'), true, now)).toBe(true);
  expect(queue.pendingCount).toBe(255);
});

test('disabling the queue drops its gifts for good', () => {
  const queue = new GiftPlaybackQueue(() => {});
  queue.observe(gift('1'), true, now);
  queue.observe(gift('2'), true, now);
  queue.setEnabled(false);
  queue.observe(gift('3'), true, now);
  queue.setEnabled(true);
  for (const id of ['1', '2', '3']) queue.observe(gift(id), true, now);
  expect(queue.current).toBeUndefined();
});
