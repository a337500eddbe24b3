import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { beat, drum } from '../drums.ts';
import type { GiftSound } from '../gift_sound.ts';
import { thump } from '../noises/thump.ts';
import { notes } from '../notes.ts';

const { lands, sings } = timing.microphone.moments;
const sixteenth = (sings - lands) / 4;

/** A microphone test, and then the band with a long sung note. */
export const sound: GiftSound = {
  weight: 'middle',
  parts: [
    { noise: () => thump(160, 0.15), level: -8 },
    { noise: () => thump(150, 0.15), at: lands / 2, level: -8 },
    { instrument: 'drums', notes: beat(drum.snare, 'x..oxX', sixteenth), at: lands, level: -9, hall: -12 },
    { instrument: 'drums', notes: beat(drum.bassDrum, 'X...X..x.X', sixteenth), at: lands, level: -4, hall: -22 },
    {
      instrument: 'drums',
      notes: beat(drum.clap, 'X...X', sixteenth),
      at: sings + 2 * sixteenth,
      level: -9,
      hall: -10,
    },
    { instrument: 'drums', notes: beat(drum.closedHat, 'xoxoxoxoxo', sixteenth), at: sings, level: -18, side: 0.3 },
    {
      instrument: 'electricBass',
      notes: notes('0 D2 .2 .75, .28 D3 .1 .6, .41 A2 .13 .65, .55 D2 .8 .75'),
      at: sings - 0.55,
      level: -5,
      hall: -24,
    },
    {
      instrument: 'electricPiano',
      notes: notes('0 F#3+A3+C#4+E4 .12 .6, .41 F#3+A3+B3+E4 1.2 .65'),
      at: sings - 0.41,
      level: -4,
      side: -0.25,
    },
    {
      instrument: 'choir',
      notes: notes('0 D4+F#4+A4 1.3 .7'),
      at: sings,
      level: -3,
      hall: -7,
      swell: curve([0, 0.7], [0.3, 1], [1, 0.8], [1.6, 0]),
    },
    {
      instrument: 'saxophone',
      notes: notes('0 A4 .13 .7, .14 B4 .13 .7, .28 D5 .13 .75, .41 E5 .13 .75, .55 F#5 1 .85'),
      at: sings - 0.14,
      level: -2,
      side: 0.15,
      hall: -9,
      swell: curve([0, 0.9], [0.55, 1], [1, 0.75], [1.7, 0]),
    },
  ],
};
