import { fromDecibels, type Stereo, sampleRate, toDecibels, withVolumes } from './stereo.ts';

/** Turns loud passages down a little, as slowly as a hand on the desk, so that the parts sound like one band. */
export function compressed(sound: Stereo, threshold: number, ratio: number): Stereo {
  const [rise, fall] = [0.02, 0.25].map((seconds) => 1 - Math.exp(-1 / (seconds * sampleRate)));
  let energy = 0;
  const gains = sound[0].map((left, place) => {
    const now = Math.max(left ** 2, sound[1][place]! ** 2);
    energy += (now > energy ? rise! : fall!) * (now - energy);
    const over = toDecibels(Math.sqrt(energy)) - threshold;
    // Begins gently round the threshold instead of at a corner.
    const knee = over < -4 ? 0 : over > 4 ? over : (over + 4) ** 2 / 16;
    return fromDecibels(-knee * (1 - 1 / ratio));
  });
  return withVolumes(sound, gains);
}

const foresight = Math.round(0.004 * sampleRate);

/** Lets no sample above the ceiling, and turns down before a peak instead of cutting it. */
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
  // Backwards, so that the way down is a slope too.
  for (let place = needed.length - 2; place >= 0; place--) {
    needed[place] = Math.min(needed[place]!, needed[place + 1]! + 1 / foresight);
  }
  return withVolumes(sound, needed);
}
