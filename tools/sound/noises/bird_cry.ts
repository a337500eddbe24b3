import { randomNumbers } from '../../sample_clips/brush.ts';
import { curve } from '../curve.ts';
import { type Stereo, sampleRate } from '../stereo.ts';
import { hiss, made, resonator } from './made.ts';

/** The distant cry of a large bird: rising, held and falling, with a rough voice. */
export function birdCry(seconds = 1.3): Stereo {
  const random = randomNumbers(19);
  const hertz = curve([0, 880], [0.12, 1480], [0.55, 1580], [seconds, 1100]);
  const volume = curve([0, 0], [0.06, 1], [0.5, 0.8], [seconds, 0]);
  const breath = resonator(6);
  let turn = 0;
  let rasp = 0;
  return made(seconds, (time) => {
    rasp += 0.02 * (hiss(random) - rasp);
    const pitch = hertz(time) * (1 + 0.02 * Math.sin(2 * Math.PI * 27 * time) + 0.35 * rasp);
    turn += (2 * Math.PI * pitch) / sampleRate;
    const throat = Math.sin(turn + 0.7 * Math.sin(turn * 0.5) + 0.4 * Math.sin(turn * 2)) * (1 + 3 * rasp);
    const sample = (throat + 2.2 * breath(hiss(random), 2 * pitch).round) * volume(time);
    return [sample, sample];
  });
}
