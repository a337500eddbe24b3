import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { dust, type GiftSound, glow } from '../gift_sound.ts';
import { glass } from '../noises/glass.ts';
import { notes, run } from '../notes.ts';

const { turns, shines } = timing.ring.moments;

/** Distant wedding bells, and a sparkling gemstone. */
export const sound: GiftSound = {
  weight: 'middle',
  parts: [
    {
      instrument: 'tubularBells',
      notes: notes(`0 D5 1.2 .5, ${turns} A4 1.2 .5, .8 F#4 1.2 .5, ${shines} D4 1.6 .6`),
      level: -6,
      side: -0.35,
      hall: -3,
    },
    {
      instrument: 'strings',
      notes: notes(`0 D3+A3+F#4 .78 .5, .8 G3+B3+D4 .5 .55, ${shines} D3+A3+F#4+D5 1.5 .6`),
      hall: -6,
      swell: curve([0, 0.4], [shines, 1], [2, 0.8], [3, 0]),
    },
    {
      instrument: 'harp',
      notes: run('D4 F#4 A4 D5 F#5 A5 D6 F#6', { from: shines - 0.45, to: shines, seconds: 1.2, force: [0.45, 0.65] }),
      level: -3,
      side: 0.25,
      hall: -8,
    },
    { noise: () => glass(2960, 1.2), at: shines, level: -9, side: 0.3, hall: -5 },
    { noise: () => glass(3520, 1), at: shines + 0.16, level: -12, side: -0.3, hall: -5 },
    {
      instrument: 'celesta',
      notes: notes('.1 F#5 .9 .5, .28 A5 .9 .5, .5 E6 1.2 .55'),
      at: shines,
      level: -3,
      side: 0.1,
      hall: -6,
    },
    glow(`${shines} D4+F#4+A4 1.1 .5`, -9),
    dust(shines, 1.6, -12),
  ],
};
