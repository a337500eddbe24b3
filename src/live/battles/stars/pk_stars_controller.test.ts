/*
 * Runs the controller against a fake backend and checks which requests it sends and what it keeps
 * after them. Polling is enabled first, because `load` sends nothing while it is off.
 */
import { expect, test } from 'vitest';
import { FakeBackend } from '../../../testing/fake_backend.ts';
import { PkStarsController } from './pk_stars_controller.ts';

/**
 * The events of `contest` start 36 hours before this time and end after it, so they count as
 * running unless a test overrides a field.
 */
const serverTime = '2031-05-02T12:00:00Z';
const contest = (id: string, more = {}) => ({
  id,
  rules: '',
  phase: 'active',
  startAt: '2031-05-01T00:00:00Z',
  endAt: '2031-05-08T00:00:00Z',
  ...more,
});

test('an event that is opened while the list loads is loaded next, and the list again after closing it', async () => {
  const backend = new FakeBackend()
    .on('GET', '/pk-stars/:id', ({ params }) => ({ event: contest(params.id!), serverTime }))
    .on('GET', '/pk-stars/active', () => ({ events: [contest('a')], serverTime }));
  const controller = new PkStarsController(backend.api());
  controller.setEnabled(true);
  // The list request is still pending. The new id cancels that load, which is why `events` is
  // empty below.
  await controller.load({ id: 'a' });
  await expect.poll(() => controller.detail?.id).toBe('a');
  expect(controller.events).toEqual([]);
  controller.closeDetail();
  await expect.poll(() => controller.events.length).toBe(1);
  expect(backend.requests.map(({ path }) => path)).toEqual(['/pk-stars/active', '/pk-stars/a', '/pk-stars/active']);
  controller.dispose();
});

test('only running and scheduled events are listed, and a failed poll keeps them', async () => {
  // Reading drops `malformed`, whose rules are no text. `upcoming` leaves out `rests` for its
  // phase and `ends now` because its end is not later than the server's time.
  const events = [
    contest('runs'),
    contest('malformed', { rules: 7 }),
    contest('comes', { phase: 'scheduled' }),
    contest('rests', { phase: 'paused' }),
    contest('ends now', { endAt: serverTime }),
  ];
  const backend = new FakeBackend().on('GET', '/pk-stars/active', () => ({ events, serverTime }));
  const controller = new PkStarsController(backend.api());
  controller.setEnabled(true);
  const known = () => controller.upcoming.map(({ id }) => id);
  await expect.poll(known).toEqual(['runs', 'comes']);
  // With no readable record at all, the load fails instead of emptying the list.
  backend.on('GET', '/pk-stars/active', () => ({ events: [{ id: 'odd' }], serverTime }));
  await controller.load();
  expect([known(), controller.error]).toEqual([
    ['runs', 'comes'],
    'Não foi possível consultar o evento. Tente novamente.',
  ]);
  controller.setEnabled(false);
  await controller.load();
  expect(backend.requests).toHaveLength(2);
  controller.dispose();
});
