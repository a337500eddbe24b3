import { type Stereo, sampleRate, silence } from '../stereo.ts';

/** Computes a sound sample by sample. `sample` returns both channels. */
export function made(seconds: number, sample: (time: number) => [left: number, right: number]): Stereo {
  const sound = silence(seconds);
  for (let place = 0; place < sound[0].length; place++) {
    [sound[0][place], sound[1][place]] = sample(place / sampleRate);
  }
  return sound;
}

/** Noise between -1 and 1, mostly near 0. */
export function hiss(random: () => number): number {
  return random() + random() + random() - 1.5;
}

/**
 * A resonant filter. Returns the signal around a frequency, which can change with every sample, and the signal below
 * it.
 */
export function resonator(sharpness: number): (input: number, hertz: number) => { round: number; below: number } {
  let band = 0;
  let low = 0;
  return (input, hertz) => {
    const step = Math.tan((Math.PI * Math.min(hertz, 16_000)) / sampleRate);
    const round = (band + step * (input - low)) / (1 + step * (step + 1 / sharpness));
    const below = low + step * round;
    band = 2 * round - band;
    low = 2 * below - low;
    return { round: round / sharpness, below };
  };
}
