/*
 * Builds a grand gift in three stages, each tied to a moment of the animation. The burner starts
 * at `burns`, strings and harp lead up to `sails`, and there the horns, strings and timpani begin
 * together. Flute, celesta and bells close it around `leaves`. Times within a part count from its
 * `at`, so a whole stage moves with its moment.
 */
import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { crash, dust, type GiftSound, glow } from '../gift_sound.ts';
import { air } from '../noises/air.ts';
import { fire } from '../noises/fire.ts';
import { notes, run } from '../notes.ts';

/**
 * `sails` must be greater than 0.9, because the second tremolo note starts at 0.9 and lasts until
 * `sails`. The flute starts 0.35 s before `leaves`, which therefore can't be earlier than that.
 */
const { burns, sails, leaves } = timing.balloon.moments;
/**
 * Each entry gives start, pitch, length and force. Strings and timpani also change at 1.1, 1.84
 * and 2.48, so these starts must move together. The last note ends at 2.48 + 1.2 = 3.68, just
 * before the swell of the horns reaches 0 at 3.7.
 */
const tune =
  '0 D4 .34 .75, .36 A4 .7 .85, 1.1 G4 .17 .75, 1.28 F#4 .17 .75, 1.46 E4 .36 .75, 1.84 F#4 .3 .8, 2.16 A4 .3 .8, 2.48 D5 1.2 .9';

/** A burner, the take-off, and horns for the view. */
export const sound: GiftSound = {
  weight: 'grand',
  parts: [
    {
      // The volume is full after 0.08 s but the force only after 0.2 s. The volume reaches 0
      // exactly at the end, so the noise isn't cut off.
      noise: () =>
        fire({
          seconds: 1.3,
          volume: curve([0, 0], [0.08, 1], [0.75, 0.9], [1.3, 0]),
          force: curve([0, 0.4], [0.2, 1]),
        }),
      at: burns,
      level: -5,
      hall: -12,
    },
    {
      noise: () =>
        air({
          seconds: 4,
          hertz: curve([0, 400], [2, 900], [4, 1600]),
          volume: curve([0, 0], [1.5, 1], [4, 0]),
          side: curve([0, -0.6], [4, 0.6]),
        }),
      at: sails,
      level: -16,
      hall: -8,
    },
    {
      instrument: 'tremoloStrings',
      notes: notes(`0 D3+A3 ${sails} .55, .9 F#4 ${sails - 0.9} .55`),
      level: -3,
      hall: -8,
      swell: curve([0, 0.35], [sails, 1.2]),
    },
    {
      instrument: 'harp',
      notes: [
        ...notes('0 D4+A4 1.2 .5'),
        ...run('D4 E4 F#4 A4 B4 D5 E5 F#5 A5 D6', { from: sails - 0.5, to: sails, seconds: 1.2, force: [0.5, 0.7] }),
      ],
      level: -4,
      side: 0.3,
    },
    {
      instrument: 'horns',
      notes: notes(tune),
      at: sails,
      side: -0.15,
      hall: -7,
      swell: curve([0, 0.9], [2.5, 1], [3, 0.75], [3.7, 0]),
    },
    {
      instrument: 'strings',
      notes: notes('0 D3+A3+F#4+D5 1.08 .7, 1.1 G2+B3+D4 .72 .7, 1.84 D3+A3+D4 .62 .75, 2.48 D2+A3+F#4+D5 1.3 .8'),
      at: sails,
      level: -1,
      hall: -6,
      swell: curve([0, 0.8], [2.5, 1], [3.8, 0]),
    },
    {
      instrument: 'timpani',
      notes: notes('0 D2 1 .8, 1.1 G2 .6 .65, 1.84 D3 .5 .65, 2.3 A2 .1 .6, 2.48 D2 1.4 .85'),
      at: sails,
      level: -6,
      hall: -9,
    },
    {
      instrument: 'flute',
      notes: run('A5 B5 D6 E6 F#6', { from: 0, to: 0.4, seconds: 0.3, force: [0.5, 0.6] }),
      at: leaves - 0.35,
      level: -6,
      side: 0.4,
      hall: -5,
    },
    {
      instrument: 'celesta',
      notes: notes('0 F#5 1 .5, .17 A5 1 .5, .36 E6 .9 .5'),
      at: leaves,
      level: -7,
      side: 0.3,
      hall: -5,
    },
    glow(`${sails} D4+A4 2.6 .5`),
    crash(sails, -13),
    dust(leaves - 0.3, 1.2, -14),
  ],
};
