import { compressed, limited } from './dynamics.ts';
import { type Band, equalised } from './equaliser.ts';
import { type Loudness, loudness } from './loudness.ts';
import { fromDecibels, reshape, type Stereo, secondsOf } from './stereo.ts';

/** Headroom, because the encoder adds peaks between samples. */
const maxPeak = fromDecibels(-3);
/** The encoder reduces the volume by this many decibels. */
const encoderLoss = 0.4;
/** The loudness that the compressor expects, in LUFS. */
const deskLevel = -18;

export interface Goal {
  /** Which measure counts: the loudest moment for short sounds, the integrated loudness for music. */
  by: keyof Loudness;
  loudness: number;
  tone: readonly Band[];
}

/** Applies equaliser, compressor and limiter to a mix, and brings it to its loudness. */
export function master(mix: Stereo, { by, loudness: goal, tone }: Goal): Stereo {
  const atDesk = brought(equalised(mix, tone), by, deskLevel);
  const glued = compressed(atDesk, -20, 2);
  const loud = limited(brought(glued, by, goal + encoderLoss), maxPeak);
  // Compensates for the loudness that the limiter removes.
  return limited(brought(loud, by, goal + encoderLoss), maxPeak);
}

function brought(sound: Stereo, by: keyof Loudness, goal: number): Stereo {
  const gain = fromDecibels(goal - loudness(sound)[by]);
  return reshape(sound, (sample) => sample * gain);
}

/** Fades the end, and avoids clicks at both ends. */
export function faded(sound: Stereo, fade: number): Stereo {
  const end = secondsOf(sound);
  return reshape(sound, (sample, time) => {
    const closing = Math.min(1, (end - time) / fade);
    return sample * Math.min(1, time / 0.002) * Math.sin((Math.PI / 2) * closing) ** 2;
  });
}
