import { sampleId } from '../../../people/sample_people.ts';

const women = [2, 4, 6, 8, 10, 12, 14, 16, 18, 20, 22, 24, 26, 28, 30, 31, 33, 35, 37, 39].map(sampleId);

/** Returns the recorded voice of a sample person, always the same one. */
export function voiceOf(personId: string): string {
  const isHigh = Number.parseInt(personId.slice(0, 2), 16) % 2 === 1;
  if (women.includes(personId)) return isHigh ? 'bright' : 'soft';
  return isHigh ? 'warm' : 'deep';
}
