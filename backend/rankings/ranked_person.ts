import { personView } from '../lives/room_events.ts';
import type { Person } from '../people/people.ts';
import { svipOf } from '../svip/membership.ts';

/** A user in a ranking. Doesn't reveal who is anonymous there. */
export function rankedPerson(person: Person) {
  return person.hidesInRankings ? { anonymous: true } : personView(person);
}

/** Further fields of a ranking's entry. The SVIP badge stays visible, as the setting says. */
export function rankedDetails(person: Person) {
  return { anonymous: person.hidesInRankings === true, svip: { level: svipOf(person).level } };
}
