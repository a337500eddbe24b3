import { randomNumbers } from '../../sample_clips/brush.ts';
import type { Stereo } from '../stereo.ts';
import { hiss, made, resonator } from './made.ts';

/** A firework that explodes far above, with crackling sparks. */
export function firework(seed: number, seconds = 1.6): Stereo {
  const random = randomNumbers(seed);
  const ears = [0, 1].map(() => ({ boom: resonator(0.8), stars: resonator(1.5), spark: 0 }));
  return made(seconds, (time) => {
    const falling = Math.min(1, time * 4) * Math.max(0, 1 - time / seconds) ** 1.5;
    const heard = (ear: (typeof ears)[number]) => {
      const noise = hiss(random);
      const burst = Math.exp(-time * 9) * Math.min(1, time * 600);
      const boom = ear.boom(noise * burst, 120 + 700 * Math.exp(-time * 14)).below * 3;
      if (random() < 0.005 * falling) ear.spark = Math.max(ear.spark, 0.2 + 0.3 * random());
      ear.spark *= 0.996;
      return boom + ear.stars(noise * ear.spark, 4200).round * 2.5 * falling;
    };
    return [heard(ears[0]!), heard(ears[1]!)];
  });
}
