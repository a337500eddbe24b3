import { day } from '../../contract/durations.ts';
import type { Clock } from '../clock.ts';
import { frameWardrobe } from '../frames/worn_frames.ts';
import type { Person } from '../people/people.ts';
import { sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import { defaultPreferences } from './membership.ts';

const sampleLength = 60 * day;

/** Levels of the sample people, by number. */
const sampleLevels = {
  1: 5,
  3: 8,
  4: 9,
  5: 6,
  6: 7,
  7: 3,
  8: 10,
  10: 4,
  11: 1,
  13: 2,
  15: 1,
  18: 2,
  20: 1,
  23: 2,
  26: 3,
};

/** Gives a user a membership of this level for 60 days. */
export function makeMember(person: Person, level: number, clock: Clock): void {
  const expiresAt = clock.iso(sampleLength);
  const styles = Array.from({ length: level }, (_, index) => ({ level: index + 1, expiresAt }));
  person.svip = { level, expiresAt, styles, preferences: { ...defaultPreferences } };
}

/** Makes some sample people members. */
export function createSampleMembers({ clock, people }: Service): void {
  makeMember(people.get(sampleId(0)), 2, clock);
  for (const [index, level] of Object.entries(sampleLevels)) {
    const person = people.get(sampleId(Number(index)));
    makeMember(person, level, clock);
    // They have a plan, so that the app doesn't offer them a lower one.
    const { expiresAt } = person.svip!;
    person.svip!.plan = { id: 'monthly', startedAt: clock.iso(), expiresAt, level, rises: true };
    // If they wear a frame from the collection, it stays visible.
    person.svip!.preferences.showAvatarFrame = !frameWardrobe.wornBy(person);
  }
}
