/*
 * Renders `PkStatusPanel` for cancelled battles and checks who is told of the end: a host even
 * without `endsAt`, a viewer only with it, because the battle then had a round.
 */
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { FakeLive, person } from '../../../testing/fake_live.ts';
import { PkStatusPanel } from './invitation_and_result.tsx';

const endsAt = '2026-01-01T12:00:00Z';

test.each([
  { who: 'a host', hosting: true, battle: { status: 'cancelled' }, reads: true },
  { who: 'a viewer', hosting: false, battle: { status: 'cancelled' }, reads: false },
  { who: 'a viewer', hosting: false, battle: { status: 'cancelled', endsAt }, reads: true },
])('$who sees that the battle $battle has ended: $reads', async ({ hosting, battle, reads }) => {
  const live = new FakeLive();
  await live.watch();
  live.controller.isHosting = hosting;
  // One of the two must be the room being watched, or `apply` discards the battle.
  const [challenger, opponent] = ['sala', 'par'].map((id) => ({ id, host: person(id) }));
  live.controller.features.battles.apply({
    serverTime: new Date().toISOString(),
    pk: { id: 'b1', revision: '1', durationSeconds: 180, challenger, opponent, ...battle },
  });
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  root.render(
    <>
      <PkStatusPanel controller={live.controller} onOpen={() => {}} />
      <hr />
    </>,
  );
  // The panel may render nothing, so the `hr` behind it shows that React has finished. Without
  // this wait, the case that expects no text would pass before anything was rendered.
  await expect.poll(() => place.querySelector('hr')).not.toBeNull();
  expect(place.textContent!.includes('A batalha foi encerrada.')).toBe(reads);
  root.unmount();
  place.remove();
  live.controller.dispose();
});
