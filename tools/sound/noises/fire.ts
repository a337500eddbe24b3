import { randomNumbers } from '../../sample_clips/brush.ts';
import type { Curve } from '../curve.ts';
import type { Stereo } from '../stereo.ts';
import { hiss, made, resonator } from './made.ts';

interface Fire {
  seconds: number;
  volume: Curve;
  /** From 0 (small and low) to 1 (large and bright). */
  force: Curve;
  seed?: number;
}

/** Flames: a flickering roar with crackling wood. */
export function fire({ seconds, volume, force, seed = 5 }: Fire): Stereo {
  const random = randomNumbers(seed);
  const ears = [0, 1].map(() => ({ roar: resonator(0.7), crackle: resonator(0.9) }));
  let flicker = 0;
  let crack = 0;
  return made(seconds, (time) => {
    const strength = force(time);
    flicker += 0.0008 * (hiss(random) - flicker);
    if (random() < 0.0016) crack = 0.4 + random();
    crack *= 0.9965;
    const heard = ({ roar, crackle }: (typeof ears)[number]) => {
      const noise = hiss(random);
      const low = roar(noise, 180 + 420 * strength).below * (1.4 + 12 * flicker);
      return volume(time) * (low + crackle(noise, 900 + 900 * strength).round * (0.2 + crack * (1 - 0.6 * strength)));
    };
    return [heard(ears[0]!), heard(ears[1]!)];
  });
}
