/*
 * Moves from a few plucked notes to a full swarm, and then to rest. One volume curve drives the
 * noise of the wings, while harp, flute, strings and celesta are placed by `rises` and `settles`.
 * Parts that start at `rises` reach the later moment with `settles - rises`, because their notes
 * count from `at`.
 */
import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { dust, type GiftSound, glow } from '../gift_sound.ts';
import { air } from '../noises/air.ts';
import { notes, run } from '../notes.ts';

/**
 * The harp limits these: its first run starts 0.5 s before `rises`, and the fixed times 1.9 and
 * 1.95 must lie between `rises` and `settles`.
 */
const { wakes, rises, settles } = timing.butterflies.moments;
/**
 * The points must stay in order, so `rises` comes before `settles` and both before 4.4, where the
 * noise ends.
 */
const swarm = curve([0, 0.15], [rises, 1], [settles, 0.5], [4.4, 0]);
/**
 * Eleven beats a second. The negative half of the sine is cut to 0, so the volume rests at 0.35 of
 * the swarm for half of each beat and rises to 1 in the other half. The first peak comes at 1/44
 * s.
 */
const wings = (time: number) => swarm(time) * (0.35 + 0.65 * Math.max(0, Math.sin(2 * Math.PI * 11 * time)));

/** A single wing, and then a swarm. */
export const sound: GiftSound = {
  weight: 'middle',
  parts: [
    {
      noise: () =>
        air({
          seconds: 4.4,
          hertz: curve([0, 1800], [rises, 3200], [4.4, 2200]),
          volume: wings,
          side: curve([0, -0.5], [settles, 0.6], [4.4, 0]),
        }),
      level: -17,
      hall: -9,
    },
    {
      instrument: 'pizzicato',
      notes: notes(`0 A4 .2 .45, ${wakes} D5 .2 .5, .45 F#5 .2 .5, .7 A4 .2 .5, .95 D5 .2 .55`),
      level: -4,
      side: -0.3,
    },
    {
      instrument: 'harp',
      notes: [
        ...run('D4 E4 A4 B4 D5 E5 F#5 A5 B5 D6', { from: rises - 0.5, to: rises, seconds: 1, force: [0.4, 0.65] }),
        ...run('G3 D4 G4 B4 D5 F#5 A5 B5', { from: rises + 0.05, to: 1.9, seconds: 1, force: [0.55, 0.5] }),
        ...run('A3 E4 A4 B4 E5 A5 B5 E6', { from: 1.95, to: settles - 0.05, seconds: 0.7, force: [0.55, 0.5] }),
        ...run('D3 A3 D4 F#4 A4 E5', { from: settles, to: settles + 0.6, seconds: 1.8, force: [0.6, 0.45] }),
      ],
      side: -0.15,
      hall: -8,
    },
    {
      instrument: 'flute',
      notes: notes(
        `0 F#5 .22 .6, .24 G5 .1 .55, .36 A5 .34 .65, .72 D6 .36 .7, 1.08 B5 .3 .65, ${settles - rises} A5 1.4 .6`,
      ),
      at: rises,
      level: -1,
      side: 0.2,
      hall: -7,
      swell: curve([0, 0.8], [0.9, 1], [1.8, 0.8], [2.8, 0]),
    },
    {
      instrument: 'strings',
      notes: notes(`0 G3+B3+D4 .7 .55, .72 A3+E4 .66 .6, ${settles - rises} D3+A3+F#4 1.8 .55`),
      at: rises,
      level: -3,
      hall: -5,
      swell: curve([0, 0.6], [0.7, 1], [1.5, 0.9], [3.2, 0]),
    },
    {
      instrument: 'celesta',
      notes: notes('.2 F#5 1 .5, .42 A5 1 .5, .7 E6 1.4 .5'),
      at: settles,
      level: -5,
      side: 0.3,
      hall: -6,
    },
    glow(`${settles} D4+F#4+A4 1.4 .5`, -10),
    dust(rises, 2.4, -13),
  ],
};
