/*
 * Translates HTTP calls into actions on `Battles`: listing battles and candidates, inviting,
 * responding, cancelling and leaving a duo. The host's actions share one wrapper, which checks the
 * host, acts, and answers with the state of the room afterwards.
 */
import { pkDurations } from '../../../contract/request_limits.ts';
import { ApiError, type Call } from '../../http/router.ts';
import { pageOf } from '../lists_of_lives.ts';
import type { Room } from '../room.ts';
import { type Battles, battleView } from './battles.ts';

const shownAtOnce = 50;

/** Routes for battles and duos. */
export function addBattleRoutes(battles: Battles): void {
  const { lives } = battles;
  const { service } = lives;
  const { router, clock } = service;
  const stateOf = (room: Room) => ({ ...battles.stateOf(room), serverTime: clock.iso() });

  router.open('GET', '/pk', ({ query }) => {
    const { entries, nextCursor } = pageOf(battles.running(), query, shownAtOnce);
    return { battles: entries.map(battleView), nextCursor, serverTime: clock.iso() };
  });

  router.on('GET', '/lives/:id/pk', ({ params, person }) => {
    const room = lives.get(params.id!);
    // Reading needs no presence in the live, but people removed from it are refused.
    lives.requireNotRemoved(room, person);
    return stateOf(room);
  });

  /** Adds a route that only the host of a running live can use. */
  const asHost = (path: string, act: (room: Room, call: Call) => unknown) =>
    router.on('POST', path, async (call) => {
      const room = lives.getForHost(call.params.id!, call.person);
      // The result of `act` is dropped and the state is read after it. So a repeated invitation
      // with the same key gets the current state, for example `cancelled`, not the first answer.
      await act(room, call);
      return stateOf(room);
    });

  router.on('GET', '/lives/:id/pk/candidates', ({ params, person }) => ({
    lives: battles
      .candidates(lives.getForHost(params.id!, person))
      .slice(0, shownAtOnce)
      .map((room) => room.view()),
    serverTime: clock.iso(),
  }));

  asHost('/lives/:id/pk/invite', (room, { person, body }) =>
    service.runOnce(person.id, body.idempotencyKey, () => {
      // Only exact matches count: 180 is found, while 200 gives undefined and the error below.
      const duration = pkDurations.find((seconds) => seconds === body.durationSeconds);
      if (!duration) throw new ApiError(422, 'INVALID_FIELD', 'Escolha uma batalha de 3, 5 ou 10 minutos.');
      battles.invite(room, lives.getUnfinished(String(body.targetRoomId)), duration);
      return {};
    }),
  );
  asHost('/lives/:id/pk/:battleId/respond', (room, { params, body }) => {
    // Without this check, the text "false" would be passed on as a truthy acceptance.
    if (typeof body.accept !== 'boolean') throw new ApiError(422, 'INVALID_FIELD', 'Confira os dados informados.');
    battles.respond(room, params.battleId!, body.accept);
  });
  asHost('/lives/:id/pk/:battleId/cancel', (room, { params }) => battles.cancel(room, params.battleId!));
  asHost('/lives/:id/duo/:duoId/leave', (room, { params }) => battles.leave(room, params.duoId!));
}
