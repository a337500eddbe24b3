import { randomNumbers } from '../../sample_clips/brush.ts';
import type { Curve } from '../curve.ts';
import type { Stereo } from '../stereo.ts';
import { hiss, made, resonator } from './made.ts';

interface Air {
  seconds: number;
  /** The pitch over time. It rises and falls for things that fly past. */
  hertz: Curve;
  volume: Curve;
  /** The stereo position: -1 is left, 1 is right. */
  side?: Curve;
  /** Above 3 it whistles. */
  sharpness?: number;
  seed?: number;
}

/** Moving air: wind, wings, or something that flies past. */
export function air({ seconds, hertz, volume, side = () => 0, sharpness = 1.2, seed = 7 }: Air): Stereo {
  const random = randomNumbers(seed);
  const ears = [resonator(sharpness), resonator(sharpness)] as const;
  return made(seconds, (time) => {
    const angle = ((side(time) + 1) * Math.PI) / 4;
    const shared = hiss(random);
    // Each channel has some noise of its own, which makes the sound wide.
    const heard = (ear: 0 | 1) => ears[ear](shared + hiss(random), hertz(time)).round * volume(time);
    return [heard(0) * Math.cos(angle), heard(1) * Math.sin(angle)];
  });
}
