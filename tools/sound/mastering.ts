import { compressed, limited } from './dynamics.ts';
import { type Band, equalised } from './equaliser.ts';
import { type Loudness, loudness } from './loudness.ts';
import { fromDecibels, reshape, type Stereo, secondsOf } from './stereo.ts';

/** Room for what the encoder adds between the samples. */
const highestPeak = fromDecibels(-3);
/** The encoder turns everything down by so many decibels. */
const encoderLoss = 0.4;
/** Where the compressor expects a mix, in LUFS. */
const deskLevel = -18;

export interface Goal {
  /** Which loudness counts: of a short sound its loudest moment, of music the whole. */
  by: keyof Loudness;
  loudness: number;
  tone: readonly Band[];
}

/** Brings a mix to its tone and loudness without letting a peak through. */
export function master(mix: Stereo, { by, loudness: goal, tone }: Goal): Stereo {
  const atDesk = brought(equalised(mix, tone), by, deskLevel);
  const glued = compressed(atDesk, -20, 2);
  const loud = limited(brought(glued, by, goal + encoderLoss), highestPeak);
  // The limiter takes a little loudness, which is given back.
  return limited(brought(loud, by, goal + encoderLoss), highestPeak);
}

function brought(sound: Stereo, by: keyof Loudness, goal: number): Stereo {
  const gain = fromDecibels(goal - loudness(sound)[by]);
  return reshape(sound, (sample) => sample * gain);
}

/** Ends in silence, without a step at either end. */
export function faded(sound: Stereo, fade: number): Stereo {
  const end = secondsOf(sound);
  return reshape(sound, (sample, time) => {
    const closing = Math.min(1, (end - time) / fade);
    return sample * Math.min(1, time / 0.002) * Math.sin((Math.PI / 2) * closing) ** 2;
  });
}
