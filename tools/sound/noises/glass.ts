import type { Stereo } from '../stereo.ts';
import { made } from './made.ts';

/** The ratios of a small cup's overtones. */
const tones = [1, 1.49, 2.32, 3.18, 4.41];

/** A light stroke on something thin and hard, such as a cup or a gemstone. */
export function glass(hertz: number, seconds = 0.9): Stereo {
  return made(seconds, (time) => {
    const ring = (shift: number) =>
      tones.reduce((sum, ratio, index) => {
        const fading = Math.exp(-time * (5 + 5 * index));
        return sum + (Math.sin(2 * Math.PI * hertz * ratio * (1 + shift) * time) * fading) / (index + 1);
      }, 0) *
      Math.min(1, time * 2500) *
      Math.min(1, (seconds - time) * 20);
    return [ring(-0.0006), ring(0.0006)];
  });
}
