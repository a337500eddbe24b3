import { curve } from '../curve.ts';
import { notes } from '../notes.ts';
import type { SignalSound } from '../signal_sound.ts';

/** Two quiet tones for the caller while it rings on the other side, then silence until the loop restarts. */
export const sound: SignalSound = {
  seconds: 4,
  loudness: -23,
  parts: [
    { instrument: 'vibraphone', notes: notes('0 D4+A4 .55 .45, .62 D4+A4+E5 .8 .45'), hall: -11 },
    {
      instrument: 'humming',
      notes: notes('0 D4+A4 .5 .4, .62 D4+A4 .8 .4'),
      level: -9,
      hall: -6,
      swell: curve([0, 0.5], [0.8, 1], [1.6, 0]),
    },
  ],
};
