import { fromDecibels, type Stereo, sampleRate, toDecibels, withVolumes } from './stereo.ts';

/** A gentle, slow compressor, which makes the parts sound like one band. */
export function compressed(sound: Stereo, threshold: number, ratio: number): Stereo {
  const [rise, fall] = [0.02, 0.25].map((seconds) => 1 - Math.exp(-1 / (seconds * sampleRate)));
  let energy = 0;
  const gains = sound[0].map((left, place) => {
    const now = Math.max(left ** 2, sound[1][place]! ** 2);
    energy += (now > energy ? rise! : fall!) * (now - energy);
    const over = toDecibels(Math.sqrt(energy)) - threshold;
    // A soft knee around the threshold.
    const knee = over < -4 ? 0 : over > 4 ? over : (over + 4) ** 2 / 16;
    return fromDecibels(-knee * (1 - 1 / ratio));
  });
  return withVolumes(sound, gains);
}

const foresight = Math.round(0.004 * sampleRate);

/** A look-ahead limiter: turns the volume down before a peak instead of clipping it. */
export function limited(sound: Stereo, ceiling: number): Stereo {
  const [left, right] = sound;
  const recovery = 1 - Math.exp(-1 / (0.08 * sampleRate));
  const needed = left.map((sample, place) =>
    Math.min(1, ceiling / Math.max(Math.abs(sample), Math.abs(right[place]!), 1e-9)),
  );
  let gain = 1;
  for (let place = 0; place < needed.length; place++) {
    gain = Math.min(needed[place]!, gain + recovery * (1 - gain));
    needed[place] = gain;
  }
  // From end to start, so that the volume also falls gradually before a peak.
  for (let place = needed.length - 2; place >= 0; place--) {
    needed[place] = Math.min(needed[place]!, needed[place + 1]! + 1 / foresight);
  }
  return withVolumes(sound, needed);
}
