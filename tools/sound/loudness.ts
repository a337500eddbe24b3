import { type Coefficients, pass } from './equaliser.ts';
import { type Stereo, sampleRate } from './stereo.ts';

/** K-weighting filters of ITU-R BS.1770, for this sample rate. */
const weighting: Coefficients[] = [
  { input: [1.53512485958697, -2.69169618940638, 1.19839281085285], output: [-1.69065929318241, 0.73248077421585] },
  { input: [1, -2, 1], output: [-1.99004745483398, 0.99007225036621] },
];
const step = sampleRate / 10;

export interface Loudness {
  /** The integrated loudness in LUFS, without pauses. */
  whole: number;
  /** The loudest 400 ms in LUFS. */
  loudest: number;
}

export function loudness(sound: Stereo): Loudness {
  const energy = new Float64Array(Math.ceil(sound[0].length / step) + 3);
  for (const side of sound) {
    weighting.reduce(pass, side).forEach((sample, place) => {
      // The windows of 400 ms overlap, so each tenth of a second belongs to four of them.
      energy[Math.floor(place / step)]! += sample ** 2 / (4 * step);
    });
  }
  const moments = energy.map((_, index) => energy.slice(Math.max(0, index - 3), index + 1).reduce((a, b) => a + b));
  const audible = moments.filter((moment) => lufs(moment) > -70);
  const gate = lufs(mean(audible)) - 10;
  return { whole: lufs(mean(audible.filter((moment) => lufs(moment) > gate))), loudest: lufs(Math.max(...moments)) };
}

function mean(values: Float64Array): number {
  return values.reduce((sum, value) => sum + value, 0) / Math.max(1, values.length);
}

function lufs(energy: number): number {
  return 10 * Math.log10(energy + 1e-12) - 0.691;
}
