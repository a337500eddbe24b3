import { randomNumbers } from '../sample_clips/brush.ts';
import { convolve } from './spectrum.ts';
import { type Stereo, sampleRate, silence } from './stereo.ts';

const seconds = 2.2;
/** High frequencies fade faster than low ones. Each band reaches up to `hertz` and fades within `seconds`. */
const bands = [
  { hertz: 160, seconds: 0.9, volume: 0.3 },
  { hertz: 1200, seconds: 1.9, volume: 1 },
  { hertz: 5000, seconds: 1.5, volume: 0.95 },
  { hertz: 12_000, seconds: 0.8, volume: 0.7 },
];
/** The pre-delay in seconds, which keeps the instruments clear. */
const firstReflection = 0.018;

let impulseResponse: Stereo | undefined;

/** Returns the reverb of a sound. All sounds share the same room. */
export function inHall(sound: Stereo): Stereo {
  impulseResponse ??= [oneSide(41), oneSide(42)];
  return [convolve(sound[0], impulseResponse[0]), convolve(sound[1], impulseResponse[1])];
}

function oneSide(seed: number): Float32Array {
  const random = randomNumbers(seed);
  const samples = silence(seconds)[0];
  const lows = bands.map(() => 0);
  for (let place = firstReflection * sampleRate; place < samples.length; place++) {
    const time = place / sampleRate - firstReflection;
    const noise = random() + random() - 1;
    let below = 0;
    for (const [index, band] of bands.entries()) {
      lows[index]! += (1 - Math.exp((-2 * Math.PI * band.hertz) / sampleRate)) * (noise - lows[index]!);
      samples[place]! += (lows[index]! - below) * band.volume * 10 ** ((-3 * time) / band.seconds);
      below = lows[index]!;
    }
    samples[place]! *= Math.min(1, 0.15 + time / 0.04);
  }
  addWalls(samples, random);
  const energy = Math.sqrt(samples.reduce((sum, sample) => sum + sample ** 2, 0));
  return samples.map((sample) => sample / energy);
}

/** Adds single early reflections. */
function addWalls(samples: Float32Array, random: () => number): void {
  for (let wall = 0; wall < 8; wall++) {
    const place = Math.round((firstReflection + 0.055 * random()) * sampleRate);
    samples[place]! += (random() < 0.5 ? -1 : 1) * (6 - 0.5 * wall);
  }
}
