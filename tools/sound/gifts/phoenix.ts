import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { crash, dust, type GiftSound, gong } from '../gift_sound.ts';
import { air } from '../noises/air.ts';
import { birdCry } from '../noises/bird_cry.ts';
import { fire } from '../noises/fire.ts';
import { notes, run } from '../notes.ts';

const { ignites, cries, leaves } = timing.phoenix.moments;
const flying = cries + 0.5;

/** Embers, a burst of flames, and the cry of the bird. */
export const sound: GiftSound = {
  weight: 'grand',
  parts: [
    {
      noise: () =>
        fire({
          seconds: 5.4,
          volume: curve([0, 0.2], [ignites - 0.05, 0.3], [ignites + 0.1, 1], [3, 0.5], [5.4, 0]),
          force: curve([0, 0], [ignites, 0.1], [ignites + 0.3, 1], [5, 0.6]),
        }),
      level: -3,
      hall: -12,
      tone: [{ kind: 'highpass', hertz: 90 }],
    },
    gong(ignites, -5),
    {
      instrument: 'taiko',
      notes: notes('0 D3 .5 .25, .7 D3 .3 .4, .95 D3 .2 .55, 1.17 D3 .2 .7, 1.4 D3 1 1, 2.2 D3 .3 .7, 2.7 D3 1 .95'),
      level: -2,
      hall: -9,
    },
    {
      instrument: 'tremoloStrings',
      notes: notes(`0 B2+F#3 ${ignites} .6, .7 D4 ${ignites - 0.7} .6`),
      level: -5,
      hall: -8,
      swell: curve([0, 0.3], [ignites, 1.2]),
    },
    { noise: birdCry, at: cries, level: -6, side: 0.15, hall: -2 },
    {
      instrument: 'choir',
      notes: notes(
        `${ignites} B3+D4+F#4 .78 .8, ${cries} B3+D4+G4 .5 .8, ${flying} D4+F#4+A4 .95 .9, 3.7 D4+G4+B4 .65 .9, 4.4 D4+F#4+A4 1 .9`,
      ),
      level: -1,
      hall: -5,
      swell: curve([ignites, 0.8], [flying, 1], [leaves, 0.9], [5.5, 0]),
    },
    {
      instrument: 'horns',
      notes: notes(
        `${ignites} B2+F#3 .75 .9, ${cries} G3+D4 .45 .85, ${flying} A3+F#4 .6 .9, 3.35 B3+E4 .3 .85, 3.7 D4+G4 .65 .9, 4.4 A3+F#4 1 .9`,
      ),
      level: -1,
      side: -0.3,
      hall: -7,
      swell: curve([ignites, 1], [leaves, 0.9], [5.4, 0]),
    },
    {
      instrument: 'trombone',
      notes: notes(`${ignites} B2 .75 .9, ${cries} G2 .45 .85, ${flying} D3 .95 .9, 3.7 G2 .65 .85, 4.4 D3 1 .9`),
      level: -4,
      side: 0.3,
      hall: -8,
      swell: curve([leaves, 1], [5.4, 0]),
    },
    {
      instrument: 'quickStrings',
      notes: run('B4 D5 F#5 B4 D5 G5 B4 D5 A4 D5 F#5 A5 D5 F#5 A5 D6', {
        from: ignites,
        to: 3.7,
        seconds: 0.16,
        force: [0.65, 0.8],
      }),
      level: -6,
      hall: -8,
    },
    {
      noise: () =>
        air({
          seconds: 1.4,
          hertz: curve([0, 500], [0.5, 1900], [1.4, 3000]),
          volume: curve([0, 0], [0.5, 1], [1.4, 0]),
          side: curve([0, 0], [1.2, 0.8]),
        }),
      at: leaves - 0.3,
      level: -9,
    },
    {
      instrument: 'harp',
      notes: run('D4 A4 D5 F#5 A5 D6', { from: 4, to: 4.4, seconds: 1.2, force: [0.5, 0.7] }),
      level: -6,
      side: 0.3,
    },
    crash(ignites, -11),
    crash(flying, -12),
    dust(leaves - 0.2, 1.1, -13),
  ],
};
