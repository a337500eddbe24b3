import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { beat, drum } from '../drums.ts';
import type { GiftSound } from '../gift_sound.ts';
import { air } from '../noises/air.ts';
import { glass } from '../noises/glass.ts';
import { notes } from '../notes.ts';

const { lands, steams } = timing.coffee.moments;

/** A cup is put down while a guitar plays. */
export const sound: GiftSound = {
  weight: 'light',
  parts: [
    {
      instrument: 'nylonGuitar',
      notes: notes('0 A3 .3 .45, .17 B3 .17 .5, .35 D3+F#4+A4+C#5 .5 .6, .86 F#4+A4+C#5 .2 .45, 1.2 D3+E4+A4+B4 1 .5'),
      side: -0.15,
      hall: -13,
    },
    { noise: () => glass(2217), at: lands, level: -10, side: 0.25, hall: -12 },
    { instrument: 'brushes', notes: beat(drum.brushedSnare, '..x.x..o', 0.17), level: -17, side: 0.2, hall: -14 },
    {
      noise: () =>
        air({ seconds: 1.4, hertz: curve([0, 2600], [1.4, 5200]), volume: curve([0, 0], [0.5, 1], [1.4, 0]) }),
      at: steams,
      level: -22,
      hall: -10,
    },
    { instrument: 'vibraphone', notes: notes('0 E5 .4 .4, .17 F#5 .8 .45'), at: 1.2, level: -5, side: 0.25, hall: -8 },
  ],
};
