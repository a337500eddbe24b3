import { timing } from '../../art/timing.ts';
import { dust, type GiftSound, glow } from '../gift_sound.ts';
import { notes, run } from '../notes.ts';

const { lands, shines } = timing.clover.moments;

/** Three short notes while the leaf falls. */
export const sound: GiftSound = {
  weight: 'light',
  parts: [
    { instrument: 'marimba', notes: run('A4 D5 F#5', { from: 0, to: lands, seconds: 0.3, force: [0.4, 0.65] }) },
    { instrument: 'pizzicato', notes: notes('0 D4+A4 .4 .6'), at: lands, level: -4, side: -0.2 },
    {
      instrument: 'celesta',
      notes: run('A5 E6', { from: 0, to: 0.1, seconds: 0.7, force: [0.45, 0.55] }),
      at: shines,
      level: -3,
      side: 0.2,
      hall: -8,
    },
    glow('0 D4+A4 .8 .5', -15),
    dust(shines, 0.7, -20),
  ],
};
