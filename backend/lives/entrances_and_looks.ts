import { minute } from '../../contract/durations.ts';
import type { Person } from '../people/people.ts';
import { arrivalLevelOf } from '../svip/membership.ts';
import type { Lives } from './lives.ts';
import type { Room } from './room.ts';
import { personView, type RoomLine } from './room_events.ts';

/** Rejoining within this time, for example after a lost connection, doesn't repeat the entrance. */
const entranceAgainAfter = 2 * minute;

/** When a user changes what they wear, updates the lives where they are visible. */
export function setUpLookUpdates(lives: Lives): void {
  const { clock, people } = lives.service;
  people.looksChanged.subscribe((person) => {
    for (const room of lives.unfinished()) {
      const isHost = room.host.id === person.id;
      const { participants } = room;
      if (!isHost && !participants.includes(person)) continue;
      lives.broadcast(room, {
        type: 'room',
        serverTime: clock.iso(),
        participants: participants.map(personView),
        ...(isHost && { live: { host: personView(person) } }),
      });
    }
  });
}

const entrances = new WeakMap<Room, Map<string, number>>();

/**
 * Shows a member's entrance in the chat. Returns undefined for the host, for blocked users and those without an entrance,
 * and if it was shown in the last two minutes.
 */
export function showEntrance(lives: Lives, room: Room, person: Person): RoomLine | undefined {
  const arrivalLevel = arrivalLevelOf(person);
  if (!arrivalLevel || room.host.id === person.id || lives.isBlocked(room, person)) return undefined;
  const now = lives.service.clock.now();
  const shown = entrances.get(room) ?? new Map<string, number>();
  entrances.set(room, shown);
  if (now - (shown.get(person.id) ?? 0) < entranceAgainAfter) return undefined;
  shown.set(person.id, now);
  return lives.addMessage(room, { type: 'arrival', text: '', person, arrivalLevel });
}
