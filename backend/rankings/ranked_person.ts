import { personView } from '../lives/room_events.ts';
import type { Person } from '../people.ts';

/** Somebody in a list of who gave or got most. Of those who hide there, nothing is told. */
export function rankedPerson(person: Person) {
  return person.hidesInRankings ? { anonymous: true } : personView(person);
}
