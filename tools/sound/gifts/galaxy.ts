import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { crash, dust, type GiftSound, gong } from '../gift_sound.ts';
import { air } from '../noises/air.ts';
import { notes, run } from '../notes.ts';

const { bursts, turns, leaves } = timing.galaxy.moments;

/** Sounds are drawn to a point, then a flash, and a slow rotation. */
export const sound: GiftSound = {
  weight: 'grand',
  parts: [
    { instrument: 'harp', notes: notes('0 D4+A4 1.4 .5'), level: -8, hall: -5 },
    {
      noise: () =>
        air({
          seconds: bursts,
          hertz: curve([0, 250], [bursts, 3800]),
          volume: curve([0, 0.06], [1, 0.35], [bursts - 0.02, 1], [bursts, 0]),
        }),
      level: -7,
      hall: -14,
    },
    {
      instrument: 'tremoloStrings',
      notes: notes('0 G2+D3 1.45 .6, .5 A3 .95 .6, 1 E4 .45 .65'),
      level: -4,
      hall: -8,
      swell: curve([0, 0.3], [1.45, 1.2]),
    },
    gong(bursts, -3),
    { instrument: 'bassDrum', notes: notes('0 D2 1 1'), at: bursts, level: -3, hall: -10 },
    {
      instrument: 'choir',
      notes: notes(`0 G3+D4+F#4+A4 1.3 .8, 1.32 F#3+D4+A4 1 .75, 2.35 D4+F#4+A4 1.6 .75`),
      at: bursts,
      hall: -3,
      swell: curve([0, 1], [0.7, 0.7], [2.4, 0.9], [leaves - bursts, 0.6], [4.3, 0]),
    },
    {
      instrument: 'strings',
      notes: notes('0 G2+D3+B3+D4 1.3 .8, 1.32 F#2+D3+A3+D4 1 .7, 2.35 D2+D3+A3+F#4+E5 1.6 .7'),
      at: bursts,
      level: -1,
      hall: -5,
      swell: curve([0, 1], [0.7, 0.75], [2.4, 0.9], [4.2, 0]),
    },
    {
      instrument: 'horns',
      notes: notes('0 G3+D4 .9 .9, 1.32 A3 .4 .7, 1.75 D4 .5 .75, 2.35 F#4 1.3 .8'),
      at: bursts,
      level: -3,
      side: -0.3,
      hall: -5,
      swell: curve([0, 1], [0.9, 0.6], [2.4, 0.9], [3.9, 0]),
    },
    {
      instrument: 'celesta',
      notes: run('A5 E6 F#6 D6 A5 E6 F#6 D6 A5 E6 F#6 A6 D6 E6 F#6 A6', {
        from: turns,
        to: leaves,
        seconds: 0.9,
        force: [0.55, 0.4],
        rush: 0.85,
      }),
      level: -2,
      side: 0.35,
      hall: -5,
    },
    {
      instrument: 'harp',
      notes: run('D4 A4 D5 A4 F#5 A4 D5 A4 D4 A4 D5 F#5', { from: turns, to: 4.6, seconds: 1, force: [0.55, 0.45] }),
      level: -3,
      side: -0.35,
      hall: -7,
    },
    crash(bursts, -10),
    dust(bursts + 0.1, 3, -11, -0.3),
  ],
};
