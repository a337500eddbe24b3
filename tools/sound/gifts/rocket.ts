import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { crash, dust, type GiftSound, gong } from '../gift_sound.ts';
import { air } from '../noises/air.ts';
import { fire } from '../noises/fire.ts';
import { notes, roll, run } from '../notes.ts';

const { ignites, lifts, bursts, leaves } = timing.rocket.moments;
const stars = leaves + 0.3;

/** A rumbling start, a roar, and then silence in space. */
export const sound: GiftSound = {
  weight: 'grand',
  parts: [
    {
      noise: () =>
        fire({
          seconds: 4.4,
          volume: curve([0, 0], [0.15, 0.7], [lifts, 1], [bursts, 0.6], [4.4, 0]),
          force: curve([0, 0.1], [lifts, 0.6], [bursts, 1]),
        }),
      at: ignites,
      level: -3,
      hall: -14,
      tone: [{ kind: 'highpass', hertz: 70 }],
    },
    {
      noise: () =>
        air({
          seconds: 3,
          hertz: curve([0, 250], [bursts - lifts, 1900], [3, 2600]),
          volume: curve([0, 0], [bursts - lifts, 1], [3, 0]),
          sharpness: 2.5,
        }),
      at: lifts,
      level: -11,
      hall: -8,
    },
    {
      instrument: 'timpani',
      notes: [...notes('0 D3 .3 .8'), ...roll('D3', ignites, bursts, [0.3, 0.9]), ...notes(`${bursts} D2 1.8 1`)],
      level: -4,
      hall: -9,
    },
    {
      instrument: 'quickStrings',
      notes: run('D4 A3 D4 E4 D4 A3 D4 E4 F#4 D4 F#4 G4 F#4 D4 F#4 A4 G4 B4 D5 E5', {
        from: ignites,
        to: bursts - 0.1,
        seconds: 0.14,
        force: [0.55, 0.9],
        rush: 1.15,
      }),
      level: -4,
      side: 0.15,
      hall: -9,
    },
    {
      instrument: 'horns',
      notes: notes(`0 D3+A3 .55 .8, .6 E3+B3 .5 .8, 1.15 G3+D4 .6 .9, ${bursts - lifts} A3+D4+F#4 1.6 1`),
      at: lifts,
      level: -1,
      side: -0.25,
      hall: -7,
      swell: curve([0, 0.6], [bursts - lifts, 1], [2.4, 0.8], [3.1, 0]),
    },
    {
      instrument: 'trombone',
      notes: notes(`0 D3 .55 .8, .6 E3 .5 .8, 1.15 G2 .6 .9, ${bursts - lifts} D3+A3 1.4 1`),
      at: lifts,
      level: -4,
      side: 0.3,
      hall: -8,
      swell: curve([0, 0.6], [bursts - lifts, 1], [2.4, 0.8], [2.9, 0]),
    },
    {
      instrument: 'strings',
      notes: notes('0 D2+D3+A3+F#4+D5 1.7 .95'),
      at: bursts,
      hall: -5,
      swell: curve([0, 1], [0.6, 0.8], [1.5, 0]),
    },
    {
      instrument: 'choir',
      notes: notes('0 D4+F#4+A4 1.9 .95'),
      at: bursts,
      hall: -3,
      swell: curve([0, 1], [0.8, 0.6], [1.7, 0.25], [2.7, 0]),
    },
    {
      instrument: 'trumpet',
      notes: notes('0 A4+D5+F#5 1 .95'),
      at: bursts,
      level: -3,
      side: 0.2,
      hall: -7,
      swell: curve([0, 1], [0.3, 0.7], [1.2, 0]),
    },
    {
      instrument: 'harp',
      notes: run('D4 E4 F#4 A4 B4 D5 E5 F#5 A5 D6', {
        from: bursts - 0.4,
        to: bursts,
        seconds: 1.5,
        force: [0.5, 0.8],
      }),
      level: -5,
      side: -0.3,
    },
    {
      instrument: 'celesta',
      notes: notes('0 F#5 1.2 .6, .25 A5 1.2 .55, .55 E6 1.6 .6, 1.05 A6 1 .4'),
      at: stars,
      level: -3,
      side: 0.3,
      hall: -3,
    },
    gong(bursts, -7),
    crash(bursts, -9),
    dust(bursts + 0.2, 2.4, -12),
  ],
};
