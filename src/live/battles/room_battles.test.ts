/*
 * Feeds battle updates, polled responses and host actions to a simulated live and checks which
 * state and requests result. Each test begins as a viewer of room `sala`, whose round `b1` against
 * `par` is running, with time held at `now`. Joining the media of a battle fails as offline unless
 * a test replaces the route. Tests move the clock with `pass`, and use `settle` where pending work
 * has to finish first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pkDurations } from '../../../contract/request_limits.ts';
import type { JsonMap } from '../../data/json.ts';
import { FakeLive, holdTime, pass, person, settle } from '../../testing/fake_live.ts';
import { HostSheetState } from './host_sheet_state.ts';
import { PkReceiver } from './pk_receiver.ts';

const now = '2026-12-30T12:00:00Z';
/**
 * An ISO timestamp that many seconds from `now`: `at(-60)` lies one minute before it.
 */
const at = (seconds: number) => new Date(Date.parse(now) + seconds * 1000).toISOString();

let live: FakeLive;
/**
 * A function, because `live` is replaced before each test.
 */
const battles = () => live.controller.features.battles;

const battle = (more: JsonMap = {}): JsonMap => ({
  id: 'b1',
  status: 'active',
  revision: '4',
  durationSeconds: 300,
  challenger: { id: 'sala', host: person('bia') },
  opponent: { id: 'par', host: person('eva') },
  challengerScore: '30',
  opponentScore: '10',
  invitedAt: at(-60),
  endsAt: at(90.001),
  ...more,
});

beforeEach(async () => {
  holdTime(now);
  live = new FakeLive();
  live.backend
    .on('POST', '/lives/:id/pk/:battle/media/join', () => {
      throw live.backend.offline();
    })
    .on('GET', '/lives/:id/pk', () => ({ serverTime: new Date().toISOString(), pk: battle({ revision: '5' }) }));
  await live.watch();
  // The state that the tests start from: revision 4, 30 to 10 points, server time 0 and no duo.
  battles().apply({ serverTime: at(0), pk: battle(), duo: null });
});
afterEach(() => {
  live.controller.dispose();
  vi.useRealTimers();
  // Removes the spy on the prototype of `PkReceiver`, which would otherwise stay in place for
  // later tests.
  vi.restoreAllMocks();
});

test('share of points, remaining time and opponent are read from the battle', () => {
  const { pk } = battles();
  // 30 of 40 points are 0.75. The 90.001 seconds that are left count as 91, since
  // `remainingSeconds` rounds up.
  expect([pk?.fractionFor('sala'), pk?.fractionFor('par'), battles().pkSeconds]).toEqual([0.75, 0.25, 91]);
  expect(battles().duoPartner?.host.displayName).toBe('eva');
});

// `taken` tells whether the payload replaces the starting state. Within one battle the revision
// outweighs the timestamp: at server time -1, revision 5 is taken but 40 points with the unchanged
// revision 4 are not. A newer revision doesn't help if points go down, as from 10 to 9, or if a
// part of the payload is malformed.
test.each<[what: string, payload: JsonMap, taken: boolean]>([
  ['fewer points', { serverTime: at(1), pk: battle({ revision: '5', opponentScore: '9' }) }, false],
  ['an older revision', { serverTime: at(1), pk: battle({ revision: '3' }) }, false],
  ['an invitation to a round that has begun', { serverTime: at(1), pk: battle({ status: 'pending' }) }, false],
  ['an earlier battle', { serverTime: at(1), pk: battle({ id: 'b0', invitedAt: at(-90) }) }, false],
  ['an older timestamp', { serverTime: at(-1), pk: battle({ challengerScore: '40' }) }, false],
  [
    'a newer revision and an older timestamp',
    { serverTime: at(-1), pk: battle({ revision: '5', challengerScore: '40' }) },
    true,
  ],
  ['no battle and the same timestamp', { serverTime: at(0), pk: null }, false],
  ['no battle and a later timestamp', { serverTime: at(1), pk: null }, true],
  [
    'a battle between other lives',
    { serverTime: at(1), pk: battle({ id: 'b2', invitedAt: at(1), challenger: {} }) },
    true,
  ],
  ['a malformed reason', { serverTime: at(1), pk: battle({ revision: '9', reason: 7 }) }, false],
  [
    'a malformed duo',
    { serverTime: at(1), pk: battle({ revision: '9' }), duo: { opponent: { host: { avatarUrl: 7 } } } },
    false,
  ],
  ['a malformed winner', { serverTime: at(1), pk: battle({ revision: '9', winnerRoomId: 7 }) }, false],
])('applies or ignores an update with %s', (_, payload, taken) => {
  const before = battles().pk;
  battles().apply(payload);
  // Compares identity, so an ignored payload must leave the very same object in place. A malformed
  // one must not make `apply` throw either.
  expect(battles().pk !== before).toBe(taken);
});

test('a result stays until it is closed, and the next invitation is shown', () => {
  battles().apply({ serverTime: at(2), pk: battle({ status: 'finished', revision: '6', winnerRoomId: 'sala' }) });
  expect([battles().visiblePk?.winnerRoomId, battles().inDuo]).toEqual(['sala', false]);
  battles().dismissPkResult();
  expect(battles().visiblePk).toBeUndefined();
  // Closing the result of `b1` must not hide `b2`, which has another id and a later invitation.
  battles().apply({ serverTime: at(3), pk: battle({ id: 'b2', status: 'pending', invitedAt: at(3) }) });
  expect(battles().visiblePk?.id).toBe('b2');
});

test('once the time is up, the result is polled every second', async () => {
  battles().apply({ serverTime: at(0), pk: battle({ revision: '5', endsAt: at(2) }) });
  // The response still shows the round as active, so the result stays outstanding and the polling
  // has to go on.
  live.backend.on('GET', '/lives/:id/pk', () => ({ pk: battle({ revision: '5', endsAt: at(2) }) }));
  live.count('GET', '/lives/:id/pk');
  await pass(4_000);
  expect(live.count('GET', '/lives/:id/pk')).toBeGreaterThanOrEqual(3);
});

test("the opponent's picture is retried every few seconds until the two lives separate", async () => {
  const joins = () => live.count('POST', '/lives/:id/pk/:battle/media/join');
  await settle();
  // The first join was made and refused when the starting state was applied.
  expect([joins(), battles().opponent.message !== undefined]).toEqual([1, true]);
  // With 4 seconds between attempts, 9 seconds allow two more, at about 4 and 8 seconds, which
  // makes three joins.
  await pass(9_000);
  expect(joins()).toBe(3);
  // The time has to be later than the server times that the retries fetched, about 8 seconds at
  // most, or the missing battle would be ignored.
  battles().apply({ serverTime: at(20), pk: null, duo: null });
  await pass(9_000);
  expect(joins()).toBe(3);
});

test("the opponent stays muted when a battle begins while the room's sound is off", async () => {
  const start = vi.spyOn(PkReceiver.prototype, 'start');
  live.controller.media.sound.toggle();
  // A new battle has another media path, so a new receiver is started, and it has to take over the
  // room's sound setting.
  battles().apply({ serverTime: at(1), pk: battle({ id: 'b2', invitedAt: at(1) }) });
  expect(start).toHaveBeenLastCalledWith(false);
});

test('the media connection of a duo is kept from one round to the next', async () => {
  // A join that never settles sets no message, so no retry can add to the count.
  live.backend.on('POST', '/lives/:id/duo/:duo/media/join', () => new Promise(() => {}));
  const duo = { id: 'd', status: 'active', challenger: { id: 'sala' }, opponent: { id: 'par' } };
  // One round runs and ends, then the next is offered, with revisions 5, 6 and 7. The duo stays
  // the same throughout, and with it the media path.
  for (const [second, status] of ['active', 'finished', 'pending'].entries()) {
    const id = status === 'pending' ? 'b2' : 'b1';
    battles().apply({
      serverTime: at(second),
      pk: battle({ id, status, revision: String(5 + second), invitedAt: at(second) }),
      duo,
    });
    // Gives a wrongly made reconnection time to send its join, so that the count would show it.
    await settle();
  }
  expect(live.count('POST', '/lives/:id/duo/:duo/media/join')).toBe(1);
});

test("only hosts can act, one action at a time, and a running round can't be left", async () => {
  // The action is refused for a viewer. Once `isHosting` is set, the running round is what stands
  // in the way, hence the other messages.
  await expect(battles().respondPk(true)).rejects.toThrow('A ação não está disponível nesta transmissão.');
  live.controller.isHosting = true;
  await expect(battles().cancelPk()).rejects.toThrow('A rodada continua até o tempo terminar.');
  await expect(battles().leaveDuo()).rejects.toThrow('Aguarde a rodada terminar para sair da dupla.');

  const invited = battle({ id: 'b2', status: 'pending', invitedAt: at(5), expiresAt: at(35) });
  battles().apply({ serverTime: at(5), pk: invited });
  live.backend.on('POST', '/lives/:id/pk/:battle/respond', () => ({
    serverTime: at(6),
    pk: { ...invited, status: 'active', revision: '5' },
  }));
  // Not awaited yet, so that the next action meets one that is still in progress.
  const answering = battles().respondPk(true);
  await expect(battles().cancelPk()).rejects.toThrow('A ação não está disponível nesta transmissão.');
  await answering;
  expect(battles()).toMatchObject({ inDuo: true, pkBusy: false });
  expect(live.backend.sent('POST', '/lives/:id/pk/:battle/respond')[0]?.body).toEqual({ accept: true });
});

test("an accepted invitation whose response was lost isn't reported as failed", async () => {
  live.controller.isHosting = true;
  const invited = battle({ id: 'b2', status: 'pending', invitedAt: at(5), expiresAt: at(35) });
  battles().apply({ serverTime: at(5), pk: invited });
  live.backend
    .on('GET', '/lives/:id/pk/candidates', () => ({ lives: [] }))
    .on('POST', '/lives/:id/pk/:battle/respond', () => {
      // The response is lost although the acceptance counted, as the GET route below shows the
      // round as active. The sheet has to go by that state and not by the failed request.
      throw live.backend.offline();
    })
    .on('GET', '/lives/:id/pk', () => ({ serverTime: at(6), pk: { ...invited, status: 'active', revision: '5' } }));
  const onDone = vi.fn();
  const sheet = new HostSheetState(live.controller, onDone);
  await sheet.respond(true);
  await settle();
  expect(sheet.error).toBeUndefined();
  expect(onDone).toHaveBeenCalledOnce();
  sheet.dispose();
});

test('a host who declines an invitation can invite its sender at once', async () => {
  const invited = battle({ id: 'b2', status: 'pending', challenger: { id: 'par' }, opponent: { id: 'sala' } });
  battles().apply({ serverTime: at(5), pk: invited, duo: null });
  live.controller.isHosting = true;
  const isFree = () => battles().pk?.terminal;
  // The sender is listed only once the local battle is terminal, so the candidates must be loaded
  // again after the refusal has been applied. `declined` is terminal because it is neither pending
  // nor active.
  live.backend
    .on('GET', '/lives/:id/pk/candidates', () => ({ lives: isFree() ? [{ id: 'par' }] : [] }))
    .on('POST', '/lives/:id/pk/:battle/respond', () => ({ pk: { ...invited, status: 'declined', revision: '5' } }));
  const sheet = new HostSheetState(live.controller, () => {});
  await settle();
  expect(sheet.candidates).toEqual([]);
  await sheet.respond(false);
  await settle();
  expect(sheet.candidates).toMatchObject([{ id: 'par' }]);
  sheet.dispose();
});

test('every offered round length is one that the back-end accepts', async () => {
  live.controller.isHosting = true;
  live.backend.on('POST', '/lives/:id/pk/invite', ({ body }) => {
    // A length other than these is refused, which rejects `invitePk` and fails the test.
    if (![180, 300, 600].includes(Number(body!.durationSeconds))) throw live.backend.refuse(422);
    return {};
  });
  for (const duration of pkDurations) await battles().invitePk('par', duration, `${duration}`);
  // Also fails if a length is added to `pkDurations` or removed from it.
  expect(live.count('POST', '/lives/:id/pk/invite')).toBe(3);
});
