import { timing } from '../../art/timing.ts';
import { dust, type GiftSound, glow } from '../gift_sound.ts';
import { kiss, kissOpens } from '../noises/kiss.ts';
import { notes, run } from '../notes.ts';

const { kisses } = timing.kiss.moments;

/** Light steps, a kiss and soft notes. */
export const sound: GiftSound = {
  weight: 'light',
  parts: [
    {
      instrument: 'pizzicato',
      notes: run('D4 E4 F#4', { from: 0, to: 0.36, seconds: 0.2, force: [0.45, 0.6] }),
      side: -0.2,
    },
    { noise: kiss, at: kisses - kissOpens, level: -2, hall: -16 },
    {
      instrument: 'harp',
      notes: run('D4 A4 B4 D5 F#5 A5', { from: 0, to: 0.3, seconds: 0.9, force: [0.45, 0.55] }),
      at: kisses + 0.08,
      level: -2,
      side: 0.15,
      hall: -8,
    },
    {
      instrument: 'musicBox',
      notes: notes('0 A5 .6 .45, .16 E6 .8 .45'),
      at: kisses + 0.38,
      level: -7,
      side: 0.3,
      hall: -7,
    },
    glow('.6 D4+F#4+A4 .8 .5', -10),
    dust(kisses + 0.1, 0.9, -18),
  ],
};
