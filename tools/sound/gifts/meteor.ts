import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { dust, type GiftSound, glow } from '../gift_sound.ts';
import { air } from '../noises/air.ts';
import { thump } from '../noises/thump.ts';
import { notes, run } from '../notes.ts';

const { bursts } = timing.meteor.moments;

/** Falls through two octaves from the left, and scatters. */
export const sound: GiftSound = {
  weight: 'middle',
  parts: [
    {
      noise: () =>
        air({
          seconds: bursts + 0.9,
          hertz: curve([0, 900], [0.4, 2600], [bursts, 500], [bursts + 0.9, 260]),
          volume: curve([0, 0.25], [bursts - 0.1, 0.8], [bursts + 0.9, 0]),
          side: curve([0, -0.9], [bursts, 0.3]),
        }),
      level: -7,
      hall: -10,
    },
    {
      instrument: 'celesta',
      notes: run('A6 F#6 E6 D6 B5 A5 F#5 E5', { from: 0, to: bursts - 0.12, seconds: 0.5, force: [0.4, 0.55] }),
      level: -2,
      side: -0.5,
      hall: -8,
    },
    {
      instrument: 'harp',
      notes: run('D6 B5 A5 F#5 E5 D5 B4 A4 F#4', { from: 0.2, to: bursts - 0.06, seconds: 0.8, force: [0.45, 0.65] }),
      hall: -9,
    },
    { noise: () => thump(70), at: bursts, level: -6, hall: -12 },
    { instrument: 'harp', notes: notes('0 D3+A3+D4+F#4 1.3 .7'), at: bursts, level: 0, hall: -8 },
    {
      instrument: 'vibraphone',
      notes: notes('.1 F#5 .9 .5, .24 A5 .9 .5, .42 E6 .9 .55'),
      at: bursts,
      level: -3,
      side: 0.4,
      hall: -7,
    },
    glow(`${bursts} D4+F#4+A4 .9 .5`),
    dust(bursts, 1.3, -11, 0),
  ],
};
