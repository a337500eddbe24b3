import { randomNumbers } from '../../sample_clips/brush.ts';
import type { Stereo } from '../stereo.ts';
import { hiss, made, resonator } from './made.ts';

/** When the lips part, in seconds. */
export const kissOpens = 0.13;

/** The sound of a kiss: air that is drawn in, and a small pop. */
export function kiss(): Stereo {
  const random = randomNumbers(9);
  const lips = resonator(5);
  const cheek = resonator(9);
  return made(0.4, (time) => {
    const drawn = time < kissOpens ? (time / kissOpens) ** 2 : 0;
    const air = lips(hiss(random) * drawn, 1100 + 1500 * drawn).round * 1.6;
    const since = time - kissOpens;
    const pop = since < 0 ? 0 : Math.exp(-since * 300) * Math.min(1, since * 3000);
    const sample = air + cheek(hiss(random) * pop * 6 + pop * 3, 700 + 500 * Math.exp(-Math.max(0, since) * 40)).round;
    return [sample, sample];
  });
}
