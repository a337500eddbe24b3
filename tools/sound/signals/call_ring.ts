import { curve } from '../curve.ts';
import { notes } from '../notes.ts';
import type { SignalSound } from '../signal_sound.ts';

const question = '0 D5 .16 .6, .17 A4 .16 .5, .34 F#5 .3 .65, .68 E5 .16 .55, .85 A4 .3 .5';
const again = '1.36 D5 .16 .6, 1.53 A4 .16 .5, 1.7 F#5 .16 .65, 1.87 A5 .6 .65';

/** Rings twice and pauses. The file ends with silence, so that players can loop it without a gap. */
export const sound: SignalSound = {
  seconds: 4.8,
  loudness: -16,
  parts: [
    { instrument: 'marimba', notes: notes(`${question}, ${again}`), side: -0.15 },
    { instrument: 'celesta', notes: notes(`${question}, ${again}`), level: -5, side: 0.2, hall: -9 },
    {
      instrument: 'electricPiano',
      notes: notes('0 D3+F#4+A4 .6 .5, .68 C#4+E4+A4 .55 .45, 1.36 B2+D4+F#4 .48 .5, 1.87 G3+B3+D4+F#4 2.5 .5'),
      swell: curve([2, 1], [4.2, 0]),
      level: -5,
      hall: -11,
    },
    { instrument: 'harp', notes: notes('1.9 D5 .9 .45, 2.04 F#5 .9 .4, 2.21 E6 1 .4'), level: -9, side: 0.3, hall: -8 },
  ],
};
