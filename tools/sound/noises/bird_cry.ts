import { curve } from '../curve.ts';
import { type Stereo, sampleRate } from '../stereo.ts';
import { made } from './made.ts';

/** The far cry of a large bird: up, held, and down. */
export function birdCry(seconds = 1.3): Stereo {
  const hertz = curve([0, 880], [0.12, 1480], [0.55, 1580], [seconds, 1175]);
  const volume = curve([0, 0], [0.06, 1], [0.5, 0.8], [seconds, 0]);
  let turn = 0;
  return made(seconds, (time) => {
    const tremble = 1 + 0.012 * Math.sin(2 * Math.PI * 23 * time);
    turn += (2 * Math.PI * hertz(time) * tremble) / sampleRate;
    const throat = Math.sin(turn + 0.9 * Math.sin(turn * 0.5) + 0.5 * Math.sin(turn * 2));
    return [throat * volume(time), throat * volume(time)];
  });
}
