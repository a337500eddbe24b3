/*
 * Scores a grand gift in two layers with separate anchors. A fanfare for brass, strings and
 * timpani starts at `lights` and reaches its last chord 2.5 s later, after an introduction with
 * fixed times. Choir, bell, harp and celesta are placed by `finale`, and four rockets by their own
 * moments. Changing the distance between `lights` and `finale` therefore shifts the layers against
 * each other.
 */
import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { crash, dust, type GiftSound } from '../gift_sound.ts';
import type { Part } from '../mixing.ts';
import { air } from '../noises/air.ts';
import { firework } from '../noises/firework.ts';
import { notes, roll, run } from '../notes.ts';

/**
 * The snare roll fills the time up to `lights`, but horns and strings play their opening at fixed
 * times, with the last chord at 1.5. If `lights` moves, those notes need adjusting too.
 */
const { lights, firework1, firework2, firework3, finale } = timing.castle.moments;
/**
 * The seconds a rocket whistles before it bursts. It must be more than 0.1, where the whistle is
 * loudest, and no rocket may burst earlier than this after the start.
 */
const climb = 0.45;

/**
 * Makes two parts that meet at `at`, the moment of the burst. With `at` 3, the whistle runs from
 * 2.55 to 3, and the firework starts at 3. Both get the same `side` and `seed`, and each of the
 * four calls passes a seed of its own.
 */
const shell = (at: number, side: number, seed: number): Part[] => [
  {
    // The pitch rises from 900 to 2300 Hz and passes 1600 Hz halfway, at 0.225 s. The volume is 0
    // at both ends, so the whistle is gone when the burst begins.
    noise: () =>
      air({
        seconds: climb,
        hertz: curve([0, 900], [climb, 2300]),
        volume: curve([0, 0], [0.1, 1], [climb, 0]),
        sharpness: 9,
        seed,
      }),
    at: at - climb,
    level: -17,
    side,
    hall: -8,
  },
  { noise: () => firework(seed), at, level: 0, side, hall: -7 },
];

/** Towers rise, windows light up, and fireworks start. */
export const sound: GiftSound = {
  weight: 'grand',
  parts: [
    { instrument: 'marchingSnare', notes: roll('D3', 0, lights, [0.4, 0.75]), level: -11, hall: -9 },
    {
      instrument: 'horns',
      notes: notes('0 D3+A3 .55 .7, .6 E3+B3 .55 .75, 1.2 G3+D4 .3 .8, 1.5 A3+E4 .28 .85'),
      level: -2,
      side: -0.25,
      hall: -7,
    },
    {
      instrument: 'strings',
      notes: notes('0 D3+A3 .58 .6, .6 E3+B3 .58 .65, 1.2 G3+D4 .3 .7, 1.5 A3+E4 .3 .75'),
      level: -2,
      hall: -6,
      swell: curve([0, 0.5], [1.7, 1.1]),
    },
    {
      instrument: 'trumpet',
      notes: notes(
        '0 A4+D5 .4 .85, .42 A4+D5 .16 .75, .6 D5+F#5 .55 .9, 1.2 B4+D5 .36 .85, 1.6 D5+G5 .18 .85, 1.8 C#5+E5 .66 .85, 2.5 D5+F#5 1.5 .95',
      ),
      at: lights,
      side: 0.2,
      hall: -8,
      swell: curve([2.5, 1], [2.9, 0.7], [3.4, 0.9], [4.2, 0]),
    },
    {
      instrument: 'horns',
      notes: notes('0 D3+A3 .58 .85, .6 B3+D4 .58 .85, 1.2 G3+D4 .58 .85, 1.8 A3+E4 .66 .85, 2.5 D3+A3+D4+F#4 1.6 .95'),
      at: lights,
      level: -2,
      side: -0.25,
      hall: -7,
      swell: curve([2.5, 1], [2.9, 0.75], [3.4, 0.9], [4.2, 0]),
    },
    {
      instrument: 'strings',
      notes: notes(
        '0 D3+A3+F#4 .58 .8, .6 B2+F#3+D4 .58 .8, 1.2 G2+B3+D4 .58 .8, 1.8 A2+E4 .66 .85, 2.5 D2+D3+A3+F#4+D5 1.7 .9',
      ),
      at: lights,
      level: -1,
      hall: -6,
      swell: curve([2.5, 1], [3.4, 0.9], [4.3, 0]),
    },
    {
      instrument: 'choir',
      notes: notes('0 D4+F#4+A4 1.7 .9'),
      at: finale,
      level: -1,
      hall: -4,
      swell: curve([0, 1], [0.9, 0.9], [1.9, 0]),
    },
    {
      instrument: 'timpani',
      notes: [
        ...notes('0 D2 .5 .85, .6 B2 .5 .75, 1.2 G2 .5 .75, 1.8 A2 .2 .75, 2.5 D2 1.6 .95'),
        ...roll('A2', 2.05, 2.5, [0.5, 0.85]),
      ],
      at: lights,
      level: -5,
      hall: -9,
    },
    {
      instrument: 'churchBell',
      notes: notes('0 D4 1.8 .7, .6 A3 1.5 .6, 1.1 D4 1 .5'),
      at: finale,
      level: -9,
      side: 0.3,
      hall: -4,
    },
    {
      instrument: 'harp',
      notes: run('D4 F#4 A4 B4 D5 F#5 A5 D6', { from: finale - 0.4, to: finale, seconds: 1.4, force: [0.5, 0.7] }),
      level: -6,
      side: 0.3,
    },
    {
      instrument: 'celesta',
      notes: notes('.3 F#5 1 .55, .48 A5 1 .55, .7 E6 1.2 .6'),
      at: finale,
      level: -6,
      side: -0.2,
      hall: -5,
    },
    ...shell(firework1, -0.6, 21),
    ...shell(firework2, 0.6, 22),
    ...shell(firework3, -0.2, 23),
    ...shell(finale, 0.2, 24),
    crash(lights, -12),
    crash(finale, -10),
    dust(finale, 1.8, -12),
  ],
};
