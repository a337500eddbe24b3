import type { Clock } from '../clock.ts';
import type { Person } from '../people.ts';
import { sampleCount, sampleId } from '../sample_people.ts';

/** Levels of the sample people, over and over; 0 is no member. */
const levels = [2, 5, 0, 8, 9, 6, 7, 3, 10, 0, 4, 1];

const sampleIds = Array.from({ length: sampleCount }, (_, index) => sampleId(index));

/** What somebody's membership is worth at the moment: level 0 for those who have none. */
export function svipOf(clock: Clock, person: Person) {
  const index = sampleIds.indexOf(person.id);
  const level = index < 0 ? 0 : levels[index % levels.length]!;
  if (level === 0) return { level, expiresAt: null, benefits: {} };
  return { level, expiresAt: clock.iso(30 * 86_400_000), benefits: { title: true, nickname: true } };
}
