import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GiftPlaybackQueue } from '../../gifts/playing/gift_queue.ts';
import { LiveMessage } from '../../people/live_message.ts';
import { parseSvipArrival, SvipArrivalQueue } from './arrival_queue.ts';

const arrival = (id: unknown, age = 0, more: object = {}) => ({
  id,
  type: 'arrival',
  user: { id: 'rui' },
  arrival: { level: 3 },
  createdAt: new Date(Date.now() - age).toISOString(),
  ...more,
});

let gifts: GiftPlaybackQueue;
let queue: SvipArrivalQueue;

beforeEach(() => {
  vi.useFakeTimers();
  gifts = new GiftPlaybackQueue(() => {});
  queue = new SvipArrivalQueue(gifts, () => Date.now());
});
afterEach(() => {
  vi.useRealTimers();
});

test('shows arrivals one after another in the order of their IDs, each once', () => {
  const long = ['10000000000000000001', '1000000000000000002', '1000000000000000001'];
  queue.observeBatch(
    long.map((id) => arrival(id)),
    true,
  );
  queue.observeBatch([arrival('1000000000000000001')], true);
  const shown: unknown[] = [];
  for (; queue.current; vi.advanceTimersByTime(3_000)) shown.push(queue.current.id);
  // An ID with 20 digits is invalid.
  expect(shown).toEqual(['1000000000000000001', '1000000000000000002']);
});

test('an arrival and a gift are never shown at the same time', () => {
  const gift = (id: string) => new LiveMessage({ id, type: 'gift', createdAt: new Date().toISOString() });
  gifts.observe(gift('1'), true);
  queue.observeBatch([arrival('2')], true);
  expect(queue.current).toBeUndefined();
  gifts.complete('1');
  expect(queue.current?.id).toBe('2');
  gifts.observe(gift('3'), true);
  expect(gifts.current).toBeUndefined();
  vi.advanceTimersByTime(3_000);
  expect(queue.current).toBeUndefined();
  expect(gifts.current?.id).toBe('3');
});

test('never shows arrivals that are too old, in the future or unwanted, even if they are received again', () => {
  queue.observeBatch([arrival('1', 31_000), arrival('2', -6_000)], true);
  queue.observeBatch([arrival('3')], false);
  queue.observeBatch([arrival('1'), arrival('2'), arrival('3')], true);
  expect(queue.current).toBeUndefined();
});

test('disabling hides the current arrival and lets the gifts continue', () => {
  queue.observeBatch([arrival('1'), arrival('2')], true);
  gifts.observe(new LiveMessage({ id: '3', type: 'gift', createdAt: new Date().toISOString() }), true);
  queue.setEnabled(false);
  expect(queue.current).toBeUndefined();
  expect(gifts.current?.id).toBe('3');
  queue.dispose();
  expect(vi.getTimerCount()).toBe(0);
});

test.each([
  ['another type', { type: 'chat' }],
  ['level 0', { arrival: { level: 0 } }],
  ['level 11', { arrival: { level: 11 } }],
  ['an ID with a sign', { id: '+5' }],
  ['a hidden user', { user: { id: 'rui', anonymous: true } }],
  ['an unreadable time', { createdAt: 'ontem' }],
])('ignores an event with %s', (_, more) => {
  expect(parseSvipArrival(arrival('5'))?.level).toBe(3);
  expect(parseSvipArrival(arrival('5', 0, more))).toBeUndefined();
});
