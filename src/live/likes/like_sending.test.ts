import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { chatLine, FakeLive, holdTime, pass } from '../../testing/fake_live.ts';

let live: FakeLive;

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  live = new FakeLive();
  live.backend.on('POST', '/lives/:id/likes', () => ({ replayed: false, likeEffect: null }));
  await live.watch();
});
afterEach(() => {
  live.controller.dispose();
  vi.useRealTimers();
});

const sent = () => live.backend.sent('POST', '/lives/:id/likes').map(({ body }) => body);
const counts = () => sent().map((body) => body?.count);

function tap(times: number): void {
  for (let i = 0; i < times; i++) live.controller.likeSending.send();
}

const heart = (id: string, more: object = {}) => ({
  id,
  roomId: 'sala',
  style: 'standard',
  createdAt: new Date().toISOString(),
  ...more,
});

test('taps are sent in batches of ten, two seconds apart, each with its own idempotency key', async () => {
  tap(25);
  await pass(349);
  expect(counts()).toEqual([]);
  await pass(1);
  expect(counts()).toEqual([10]);
  await pass(1_999);
  expect(counts()).toEqual([10]);
  await pass(1);
  await pass(2_000);
  expect(counts()).toEqual([10, 10, 5]);
  expect(new Set(sent().map((body) => body?.idempotencyKey)).size).toBe(3);
  await pass(10_000);
  expect(counts()).toHaveLength(3);
});

test('a lost batch is not sent again, and a 429 response pauses sending', async () => {
  live.backend.on('POST', '/lives/:id/likes', () => {
    throw live.backend.refuse(429);
  });
  tap(15);
  await pass(5_000);
  tap(3);
  await pass(50_000);
  expect(counts()).toEqual([10]);
  await pass(10_000);
  tap(1);
  await pass(350);
  expect(counts()).toEqual([10, 1]);
});

test('taps in one room are never sent to the next', async () => {
  const { promise, resolve } = Promise.withResolvers<object>();
  live.backend.on('POST', '/lives/sala/likes', () => promise);
  tap(15);
  await pass(350);
  await live.controller.watch('outra');
  resolve({ likeEffect: heart('900') });
  await pass(5_000);
  expect(counts()).toEqual([10]);
  expect(live.controller.likeEffects.effects).toEqual([]);
  tap(2);
  await pass(350);
  expect(live.backend.sent('POST', '/lives/outra/likes').map(({ body }) => body?.count)).toEqual([2]);
});

test('a heart that arrives by poll, socket and response is shown once', async () => {
  live.backend.on('POST', '/lives/:id/likes', () => ({ likeEffect: heart('501') }));
  tap(1);
  await pass(350);
  live.socket.say({ type: 'like_effects', effects: [heart('501'), heart('502')] });
  live.events = { likeEffects: [heart('501'), heart('502')], likeCursor: '502' };
  await live.controller.sync.refresh();
  expect(live.controller.likeEffects.effects.map(({ id }) => id)).toEqual(['501', '502']);
});

test('the host gets one notice about a supreme heart, after the newest line at that time', async () => {
  const host = new FakeLive('bia');
  onTestFinished(() => host.controller.dispose());
  host.join = { role: 'publisher' };
  host.live = { source: 'mobile_screen' };
  await host.watch();
  const highlight = { status: 'queued', startsAt: '2026-12-30T12:00:00Z', expiresAt: '2026-12-30T12:15:00Z' };
  const supreme = heart('501', { style: 'legendary', highlight });
  host.socket.say({ type: 'messages', messages: [chatLine(101), chatLine(102)] });
  host.socket.say({ type: 'like_effects', effects: [supreme] });
  host.events = { likeEffects: [supreme], likeCursor: '501' };
  await host.controller.sync.refresh();
  host.socket.say({ type: 'messages', messages: [chatLine(103)] });
  expect(host.texts).toEqual([
    'linha 101',
    'linha 102',
    'Você recebeu o Coração Supremo! Mais 15 minutos de destaque entraram na fila.',
    'linha 103',
  ]);
  host.controller.likeSending.send();
  await pass(1_000);
  expect(host.count('POST', '/lives/:id/likes')).toBe(0);
});
