import type { Room } from '../room.ts';
import type { Battle, Battles, Duo } from './battles.ts';

/** Saves battles and duos of real lives across restarts. The time of a round continues in the meantime. */
export function persistBattles(battles: Battles): void {
  const { lives } = battles;
  const roomsOf = (kept: { challenger: string; opponent: string }) => {
    const challenger = lives.findUnfinished(kept.challenger);
    const opponent = lives.findUnfinished(kept.opponent);
    return challenger && opponent && { challenger, opponent };
  };

  lives.service.persist('battles', {
    read: () => {
      const real = lives.unfinished().filter(({ crowd }) => !crowd);
      const all = <T>(of: (room: Room) => T | undefined) => [...new Set(real.flatMap((room) => of(room) ?? []))];
      return {
        duos: all((room) => battles.duoOf(room)).map(withIds),
        // In the order of creation, because `show` makes the last one the visible battle.
        battles: all((room) => battles.battleOf(room))
          .sort((one, other) => one.invitedAt - other.invitedAt)
          .map(toSavedBattle),
      };
    },
    restore: (kept) => {
      for (const duo of kept.duos) {
        const rooms = roomsOf(duo);
        if (rooms) battles.setDuo({ ...duo, ...rooms });
      }
      for (const { winnerId, challengerScore, opponentScore, ...battle } of kept.battles) {
        const rooms = roomsOf(battle);
        if (!rooms) continue;
        const scores = { challengerScore: BigInt(challengerScore), opponentScore: BigInt(opponentScore) };
        const winner = [rooms.challenger, rooms.opponent].find(({ id }) => id === winnerId);
        battles.show({ ...battle, ...rooms, ...scores, winner });
      }
    },
  });
}

const withIds = ({ challenger, opponent, ...pair }: Duo) => ({
  ...pair,
  challenger: challenger.id,
  opponent: opponent.id,
});

function toSavedBattle({ winner, challengerScore, opponentScore, ...battle }: Battle) {
  const { challenger, opponent, ...rest } = battle;
  return {
    ...rest,
    challenger: challenger.id,
    opponent: opponent.id,
    winnerId: winner?.id,
    challengerScore: `${challengerScore}`,
    opponentScore: `${opponentScore}`,
  };
}
