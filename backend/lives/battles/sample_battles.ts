import { pkDurations } from '../../../contract/request_limits.ts';
import { isSimulated } from '../../chat/sample_replies.ts';
import { sampleLiveId } from '../../people/sample_people.ts';
import type { Room } from '../room.ts';
import { pickRandom } from '../sample_audience.ts';
import type { Battles } from './battles.ts';

/** Pairs of sample lives that battle each other. The other hosts are free for new users. */
export const rivals = [
  ['music_stage', 'piano_bar'],
  ['neon_race', 'bubble_game'],
  ['terrace', 'night_drive'],
].map((clips) => clips.map(sampleLiveId));

const tick = 1_000;
const timeToLook = 2_500;
/** The pause after a result before the next invitation. */
const breather = 15_000;
const patience = 40_000;
/** The average seconds before these events, once they are possible. */
const pace = { answer: 2, nextRound: 8, meeting: 60 };
const chanceOfLeaving = 0.25;

/**
 * Simulates sample hosts in battles, so that there is always one to watch. They accept every invitation, and afterwards
 * either play again or leave the duo.
 */
export function simulateBattles(battles: Battles): void {
  const { lives } = battles;
  const { service } = lives;
  const { clock } = service;
  const happens = (seconds: number) => Math.random() < tick / 1000 / seconds;
  /** Signed-in hosts aren't simulated. */
  const isPlayed = ({ crowd, host }: Room) => crowd !== undefined && isSimulated(service, host);

  function decide(room: Room): void {
    const battle = battles.battleOf(room);
    const duo = battles.duoOf(room);
    if (!battle || battle.status === 'active') return;
    const now = clock.now();
    if (battle.status === 'pending') {
      const hasLooked = now - battle.invitedAt >= timeToLook;
      if (battle.opponent === room && hasLooked && happens(pace.answer)) battles.respond(room, battle.id, true);
      return;
    }
    if (!duo) return;
    const pause = now - (battle.finishedAt ?? battle.invitedAt);
    const wantsMore = battle.status === 'finished' && Math.random() > chanceOfLeaving;
    if (pause < (battle.status === 'finished' ? breather : patience) || !happens(pace.nextRound)) return;
    const [partner] = battles.candidates(room);
    if (wantsMore && partner)
      battles.invite(room, partner, partner.crowd ? pickRandom(pkDurations) : battle.durationSeconds);
    else battles.leave(room, duo.id);
  }

  function meet(room: Room, rival: Room): void {
    const isFirst = !battles.battleOf(room) && !battles.battleOf(rival);
    if (!isFirst && !happens(pace.meeting)) return;
    if (battles.duoOf(room) || !battles.candidates(room).includes(rival)) return;
    const { id } = battles.invite(room, rival, pickRandom(pkDurations));
    battles.respond(rival, id, true);
  }

  clock.every(tick, () => {
    if (!service.audience) return;
    const played = lives.running().filter(isPlayed);
    for (const room of played) decide(room);
    for (const pair of rivals) {
      const [room, rival] = pair.map((id) => played.find((candidate) => candidate.id === id));
      if (room && rival) meet(room, rival);
    }
  });
}
