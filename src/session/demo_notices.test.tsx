/*
 * Checks with fake timers that the demonstration's countdown follows the back-end's clock, ends at
 * zero and stops with its component.
 */
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { afterEach, expect, test, vi } from 'vitest';
import { DemoRoom } from '../data/demo_room.ts';
import { DemoRoomNotice } from './demo_notices.tsx';

afterEach(() => void vi.useRealTimers());

test("a live in the demonstration counts down by the back-end's clock", () => {
  vi.useFakeTimers({ now: new Date('2030-01-01T00:00:00Z') });
  // The local clock is years past `endsAt`, so the expected 90 s can only come from `endsAt` minus
  // `serverNow`.
  const room = new DemoRoom({ endsAt: '2026-12-30T12:01:30Z', serverNow: '2026-12-30T12:00:00Z' });
  const place = document.createElement('div');
  const root = createRoot(place);
  flushSync(() => root.render(<DemoRoomNotice room={room} />));
  expect(place.textContent).toBe('Demonstração pública · tempo restante: 90s');
  flushSync(() => vi.advanceTimersByTime(1000));
  expect(place.textContent).toContain('89s');
  // Now 91 s have passed, one more than remained.
  flushSync(() => vi.advanceTimersByTime(90_000));
  expect(place.textContent).toBe('O prazo da demonstração terminou. Aguardando confirmação do servidor.');
  root.unmount();
  expect(vi.getTimerCount()).toBe(0);
});
