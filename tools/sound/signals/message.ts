import { notes } from '../notes.ts';
import type { SignalSound } from '../signal_sound.ts';

/** Two wooden drops: noticeable, but not disturbing during a conversation. */
export const sound: SignalSound = {
  seconds: 0.9,
  loudness: -23,
  parts: [
    { instrument: 'kalimba', notes: notes('0 D5 .4 .55, .1 A5 .7 .5'), hall: -11 },
    { instrument: 'marimba', notes: notes('0 D4 .3 .5, .1 A4 .4 .45'), level: -7, hall: -14 },
  ],
};
