import { randomNumbers } from '../../sample_clips/brush.ts';
import type { Curve } from '../curve.ts';
import { type Stereo, sampleRate } from '../stereo.ts';
import { hiss, made, resonator } from './made.ts';

/** The formants of an open "a". */
const vowel = [
  { hertz: 720, volume: 1 },
  { hertz: 1180, volume: 0.7 },
  { hertz: 2600, volume: 0.25 },
];

/** A cheering stadium: many voices with rising and sliding pitches. */
export function crowd(seconds: number, volume: Curve): Stereo {
  const random = randomNumbers(15);
  const people = Array.from({ length: 40 }, (_, index) => ({
    turn: random(),
    hertz: 150 + 330 * random(),
    joins: 0.25 * random(),
    wobble: 3 + 4 * random(),
    ear: (index % 5) / 4,
  }));
  const ears = [0, 1].map(() => vowel.map(() => resonator(5)));
  return made(seconds, (time) => {
    const throats = [0, 0];
    for (const person of people) {
      const slip = 1 + 0.12 * Math.min(1, time * 2) + 0.02 * Math.sin(person.wobble * 2 * Math.PI * time);
      person.turn = (person.turn + (person.hertz * slip) / sampleRate) % 1;
      const voice = (1 - 2 * person.turn) * Math.min(1, Math.max(0, time - person.joins) * 8);
      throats[0]! += voice * (1 - person.ear);
      throats[1]! += voice * person.ear;
    }
    const heard = (ear: number) => {
      const breath = throats[ear]! * 0.08 + hiss(random) * 0.8;
      return vowel.reduce((sum, tone, index) => sum + ears[ear]![index]!(breath, tone.hertz).round * tone.volume, 0);
    };
    return [heard(0) * volume(time), heard(1) * volume(time)];
  });
}
