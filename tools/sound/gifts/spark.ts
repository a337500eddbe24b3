import { timing } from '../../art/timing.ts';
import { dust, type GiftSound, glow } from '../gift_sound.ts';
import { notes, run } from '../notes.ts';

const { flashes } = timing.spark.moments;
const rising = { from: 0, to: flashes, seconds: 0.5, rush: 1.3 };

/** The motif that all gifts share, in its shortest form: third, fifth, ninth. */
export const sound: GiftSound = {
  weight: 'light',
  parts: [
    { instrument: 'celesta', notes: run('D5 F#5 A5 E6', { ...rising, force: [0.35, 0.65] }), side: 0.1, hall: -9 },
    { instrument: 'vibraphone', notes: run('D4 F#4 A4 E5', { ...rising, force: [0.3, 0.5] }), level: -6, side: -0.2 },
    { instrument: 'harp', notes: notes('0 D4+A4 .8 .5'), at: flashes, level: -5, hall: -8 },
    {
      instrument: 'glockenspiel',
      notes: notes('0 E6 .5 .5, .09 A6 .6 .4'),
      at: flashes,
      level: -9,
      side: 0.3,
      hall: -5,
    },
    glow('.1 D4+A4 .7 .5'),
    dust(flashes, 0.8, -17),
  ],
};
