import { isSimulated } from '../chat/sample_replies.ts';
import { sampleCount, sampleId } from '../people/sample_people.ts';
import { showEntrance } from './entrances_and_looks.ts';
import type { Lives } from './lives.ts';
import type { Room } from './room.ts';
import { pickRandom } from './sample_audience.ts';
import { rudePeople } from './sample_audience_lines.ts';

const tick = 2_000;
const maxSimulatedViewers = 7;
/** The third simulated viewer misbehaves, so that hosts can try out moderation. */
const placeOfRude = 2;
const everybody = Array.from({ length: sampleCount }, (_, index) => sampleId(index));
/** Average seconds until the next simulated viewer joins. */
const pace = 6;

/**
 * Sends sample people as viewers to lives of real hosts, so that they have company. They count like others and can be
 * removed.
 */
export function simulateViewers(lives: Lives): void {
  const { service } = lives;

  function look(room: Room): void {
    const present = [...room.peers.values()].filter(({ isInvented }) => isInvented);
    for (const peer of present) {
      if (isSimulated(service, peer.person)) lives.countAsHeartbeat(room, peer.person);
      else lives.leave(room, peer);
    }
    if (present.length >= maxSimulatedViewers || Math.random() > tick / 1000 / pace) return;
    const person = service.people.find(present.length === placeOfRude ? pickRandom(rudePeople) : pickRandom(everybody));
    if (!person || !isSimulated(service, person) || person === room.host || room.moderation.refusalOf(person.id))
      return;
    if (room.viewers.includes(person)) return;
    lives.join(room, person).isInvented = true;
    showEntrance(lives, room, person);
  }

  service.clock.every(tick, () => {
    if (!service.audience) return;
    for (const room of lives.running()) if (!room.crowd) look(room);
  });
}
