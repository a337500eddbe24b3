import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { dust, type GiftSound, glow } from '../gift_sound.ts';
import { notes, run } from '../notes.ts';

const { blooms } = timing.rose.moments;

/** A harp while the petals open, and strings when the flower is open. */
export const sound: GiftSound = {
  weight: 'light',
  parts: [
    {
      instrument: 'harp',
      notes: run('D3 A3 D4 F#4 A4 C#5 E5 A5 F#5', {
        from: 0,
        to: blooms,
        seconds: 1.3,
        force: [0.45, 0.65],
        rush: 0.9,
      }),
      side: -0.15,
      hall: -9,
    },
    {
      instrument: 'strings',
      notes: notes('0 D4+A4 2 .45, .6 F#4 1.5 .45'),
      level: -5,
      hall: -4,
      swell: curve([0, 0.2], [blooms, 1], [2.4, 0]),
    },
    {
      instrument: 'celesta',
      notes: notes('0 F#5 .9 .45, .14 A5 .9 .45, .32 E6 1 .5'),
      at: blooms,
      level: -6,
      side: 0.25,
      hall: -6,
    },
    glow('.2 D4+A4+E5 1.4 .5'),
    dust(blooms, 1.3, -15),
  ],
};
