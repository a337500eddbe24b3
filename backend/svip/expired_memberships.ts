import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';
import { highestOf, mayHide } from './membership.ts';

/** Removes expired styles and memberships, and updates the lives where the user is visible. */
export function removeExpired({ clock, people }: Service, person: Person): void {
  if (person.svip && removeExpiredStyles(person, clock.now())) people.looksChanged.emit(person);
}

/** Removes expired styles. Returns whether anything has changed. */
function removeExpiredStyles(person: Person, now: number): boolean {
  const member = person.svip!;
  const lasts = ({ expiresAt }: { expiresAt: string }) => Date.parse(expiresAt) > now;
  if (member.plan && !lasts(member.plan)) delete member.plan;
  const styles = member.styles.filter(lasts);
  if (styles.length === member.styles.length && lasts(member)) return false;
  if (styles.length > 0) Object.assign(member, { styles, ...highestOf(styles) });
  else {
    person.anonymousRanking = member.preferences.anonymousRanking;
    delete person.svip;
  }
  // Only members can change this setting, so it is reset when the benefit ends.
  person.hidesInRankings &&= person.svip !== undefined && mayHide(person.svip);
  return true;
}
