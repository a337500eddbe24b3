import { personView } from '../lives/room_events.ts';
import type { Person } from '../people/people.ts';
import { svipOf } from '../svip/membership.ts';

/** A user in a ranking. Reveals nothing about users who are anonymous there. */
export function rankedPerson(person: Person) {
  return person.hidesInRankings ? { anonymous: true } : personView(person);
}

/** Further fields of a ranking's entry. */
export function rankedDetails(person: Person) {
  const isHidden = person.hidesInRankings === true;
  return { anonymous: isHidden, svip: { level: isHidden ? 0 : svipOf(person).level } };
}
