/** The samples of the left and right channels. */
export type Stereo = [Float32Array, Float32Array];

export const sampleRate = 48_000;

export function silence(seconds: number): Stereo {
  const length = Math.round(seconds * sampleRate);
  return [new Float32Array(length), new Float32Array(length)];
}

/** Maps both channels sample by sample. `time` is in seconds. */
export function reshape(sound: Stereo, change: (sample: number, time: number, side: 0 | 1) => number): Stereo {
  const result = silence(sound[0].length / sampleRate);
  for (const side of [0, 1] as const) {
    const [from, to] = [sound[side], result[side]];
    for (let place = 0; place < from.length; place++) to[place] = change(from[place]!, place / sampleRate, side);
  }
  return result;
}

/** `volumes` has a factor for every sample. */
export function withVolumes([left, right]: Stereo, volumes: Float32Array): Stereo {
  const side = (samples: Float32Array) => samples.map((sample, place) => sample * volumes[place]!);
  return [side(left), side(right)];
}

export function secondsOf(sound: Stereo): number {
  return sound[0].length / sampleRate;
}

/** The highest sample of both channels between two positions. */
export function peak(sound: Stereo, first = 0, last = sound[0].length): number {
  let highest = 0;
  for (const side of sound) {
    for (let place = Math.max(0, first); place < Math.min(last, side.length); place++) {
      highest = Math.max(highest, Math.abs(side[place]!));
    }
  }
  return highest;
}

export function fromDecibels(decibels: number): number {
  return 10 ** (decibels / 20);
}

export function toDecibels(factor: number): number {
  return 20 * Math.log10(factor + 1e-9);
}
