import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { dust, type GiftSound } from '../gift_sound.ts';
import type { Part } from '../mixing.ts';
import { thump } from '../noises/thump.ts';
import { notes, run } from '../notes.ts';

const { beats, beatsAgain, shines } = timing.heart.moments;

const heartbeat = (at: number): Part[] => [
  { noise: () => thump(84), at, level: -4, hall: -16 },
  { noise: () => thump(72), at: at + 0.2, level: -8, hall: -16 },
];

/** Two heartbeats that become synchronous. */
export const sound: GiftSound = {
  weight: 'middle',
  parts: [
    ...heartbeat(beats),
    ...heartbeat(beatsAgain),
    {
      instrument: 'electricPiano',
      notes: notes(
        `0 D3+A3 .48 .45, ${beats} G3+D4+F#4+B4 .58 .55, ${beatsAgain} F#3+D4+A4 .58 .55, ${shines} D3+A3+F#4+E5 1.2 .6`,
      ),
      hall: -10,
    },
    {
      instrument: 'humming',
      notes: notes(`${beats} D4+F#4+B4 .6 .5, ${beatsAgain} D4+F#4+A4 .6 .55, ${shines} D4+F#4+A4 1.1 .6`),
      level: -4,
      hall: -4,
      swell: curve([beats, 0.4], [shines, 1], [shines + 0.5, 0.9], [2.9, 0]),
    },
    {
      instrument: 'harp',
      notes: run('A3 D4 F#4 A4 D5 F#5', { from: shines - 0.3, to: shines, seconds: 1, force: [0.4, 0.6] }),
      level: -5,
      side: -0.3,
      hall: -8,
    },
    {
      instrument: 'celesta',
      notes: notes('0 F#5 .9 .5, .13 A5 .9 .5, .28 E6 1 .55'),
      at: shines,
      level: -3,
      side: 0.25,
      hall: -7,
    },
    dust(shines, 1.2, -14),
  ],
};
