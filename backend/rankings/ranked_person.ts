import { personView } from '../lives/room_events.ts';
import type { Person } from '../people/people.ts';
import { svipOf } from '../svip/membership.ts';

/** Somebody in a list of who gave or got most. Of those who hide there, nothing is told. */
export function rankedPerson(person: Person) {
  return person.hidesInRankings ? { anonymous: true } : personView(person);
}

/** What stands beside the person in a row of such a list. */
export function rankedDetails(person: Person) {
  const isHidden = person.hidesInRankings === true;
  return { anonymous: isHidden, svip: { level: isHidden ? 0 : svipOf(person).level } };
}
