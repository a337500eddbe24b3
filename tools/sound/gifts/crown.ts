import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { crash, dust, type GiftSound } from '../gift_sound.ts';
import { notes, run } from '../notes.ts';

const { lands, shines } = timing.crown.moments;
const held = curve([lands, 1], [lands + 0.25, 0.6], [shines, 1], [2.2, 0.7], [3, 0]);

/** A fanfare. */
export const sound: GiftSound = {
  weight: 'middle',
  parts: [
    {
      instrument: 'trumpet',
      notes: notes(
        `0 D4+F#4 .14 .75, .23 D4+F#4 .09 .65, .35 F#4+A4 .14 .75, .58 A4+D5 .1 .8, ${lands} A4+E5 .65 .9, ${shines} A4+F#5 1.3 .85`,
      ),
      side: 0.15,
      hall: -8,
      swell: held,
    },
    {
      instrument: 'horns',
      notes: notes(`0 D3+A3 .14 .8, .35 D3+A3 .2 .8, ${lands} G3+D4 .66 .9, ${shines} D3+A3+D4 1.4 .9`),
      level: -3,
      side: -0.25,
      hall: -7,
      swell: held,
    },
    {
      instrument: 'timpani',
      notes: notes(`0 D3 .2 .6, .35 D3 .2 .65, .58 A2 .1 .7, ${lands} G2 .6 .9, ${shines} D2 1.5 .9`),
      level: -5,
      hall: -9,
    },
    {
      instrument: 'strings',
      notes: notes(`${lands} G2+B3+D4 .7 .65, ${shines} D2+A3+F#4+D5 1.4 .75`),
      level: -3,
      hall: -7,
      swell: curve([lands, 0.8], [shines, 1], [2, 0.8], [3.1, 0]),
    },
    {
      instrument: 'harp',
      notes: run('D4 F#4 A4 B4 D5 F#5 A5 D6', { from: shines - 0.35, to: shines, seconds: 1.4, force: [0.5, 0.7] }),
      level: -5,
      side: 0.3,
      hall: -8,
    },
    {
      instrument: 'glockenspiel',
      notes: notes('.05 F#5 .9 .5, .2 A5 .9 .5, .4 E6 1.2 .55'),
      at: shines,
      level: -9,
      hall: -6,
    },
    crash(lands, -13),
    dust(shines, 1.7, -12),
  ],
};
