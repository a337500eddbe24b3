/*
 * Lays out a light gift around two moments of its animation, so the sounds follow when `timing`
 * changes. The kick and the rush of air start at `kicked`, and the crowd, brass, applause and drum
 * start at `goal`. Only the maracas run from the beginning at a fixed pace.
 */
import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { beat, drum } from '../drums.ts';
import type { GiftSound } from '../gift_sound.ts';
import { air } from '../noises/air.ts';
import { crowd } from '../noises/crowd.ts';
import { thump } from '../noises/thump.ts';
import { notes } from '../notes.ts';

const { kicked, goal } = timing.ball.moments;
/**
 * Must be positive, because `curve` needs its points in order of time.
 */
const flight = goal - kicked;

/** A kick, the flight of the ball, and a cheering stadium. */
export const sound: GiftSound = {
  weight: 'light',
  parts: [
    { instrument: 'drums', notes: beat(drum.maracas, 'oxXxoxoxo', 0.1), level: -17, side: 0.3 },
    { noise: () => thump(110, 0.25), at: kicked, level: -3, hall: -18 },
    {
      // Volume and pitch peak exactly at the goal, and the extra 0.25 s lets the air die away. A
      // quarter into the flight, the smooth curve has covered 0.156 of the way, so the pitch is
      // about 600 + 1800 * 0.156 = 881 Hz.
      noise: () =>
        air({
          seconds: flight + 0.25,
          hertz: curve([0, 600], [flight, 2400], [flight + 0.25, 900]),
          volume: curve([0, 0], [flight, 1], [flight + 0.25, 0]),
          side: curve([0, -0.7], [flight, 0.3]),
        }),
      at: kicked,
      level: -9,
    },
    { noise: () => crowd(1.4, curve([0, 0], [0.15, 1], [0.6, 0.9], [1.4, 0])), at: goal, level: -5, hall: -8 },
    {
      instrument: 'trumpet',
      notes: notes('0 F#4+A4 .11 .7, .17 A4+D5 .6 .8'),
      at: goal,
      level: -3,
      side: 0.2,
      hall: -9,
    },
    {
      instrument: 'trombone',
      notes: notes('0 D3+A3 .11 .7, .17 D3+F#3 .6 .8'),
      at: goal,
      level: -6,
      side: -0.2,
      hall: -9,
    },
    { instrument: 'applause', notes: notes('0 C4 1 .8'), at: goal, level: -12, hall: -8 },
    { instrument: 'drums', notes: beat(drum.surdo, 'X.x.X..x', 0.17), at: goal, level: -5, hall: -14 },
  ],
};
