import { type Stereo, sampleRate } from '../stereo.ts';
import { made } from './made.ts';

/** A soft low beat, such as a heartbeat. Its overtones make it audible on a phone. */
export function thump(hertz: number, seconds = 0.35): Stereo {
  let turn = 0;
  return made(seconds, (time) => {
    turn += (2 * Math.PI * hertz * (1 + 1.6 * Math.exp(-time * 45))) / sampleRate;
    const body = Math.tanh((2.2 * Math.sin(turn) + 1.1 * Math.sin(2 * turn)) * Math.exp(-time * 13));
    const sample = body * Math.min(1, time * 400) * Math.min(1, (seconds - time) * 30);
    return [sample, sample];
  });
}
