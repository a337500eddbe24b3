import { randomNumbers } from '../../sample_clips/brush.ts';
import type { Curve } from '../curve.ts';
import type { Stereo } from '../stereo.ts';
import { hiss, made, resonator } from './made.ts';

interface Air {
  seconds: number;
  /** Its pitch: something that rushes by rises and falls. */
  hertz: Curve;
  volume: Curve;
  /** -1 left, 1 right. */
  side?: Curve;
  /** Over 3 it whistles. */
  sharpness?: number;
  seed?: number;
}

/** Moving air: wind, wings, something that flies past. */
export function air({ seconds, hertz, volume, side = () => 0, sharpness = 1.2, seed = 7 }: Air): Stereo {
  const random = randomNumbers(seed);
  const ears = [resonator(sharpness), resonator(sharpness)] as const;
  return made(seconds, (time) => {
    const angle = ((side(time) + 1) * Math.PI) / 4;
    const shared = hiss(random);
    // Each ear has some air of its own, which makes it wide.
    const heard = (ear: 0 | 1) => ears[ear](shared + hiss(random), hertz(time)).round * volume(time);
    return [heard(0) * Math.cos(angle), heard(1) * Math.sin(angle)];
  });
}
