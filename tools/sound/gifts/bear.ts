/*
 * Sets a short walking figure and then a warm chord against the animation. Clarinet and pizzicato
 * share the starts 0, 0.17, 0.35 and 0.72 and don't follow `timing`, while the thump waits for
 * `lands` and the rest for `hugs`. A change to the steps in the animation therefore needs new note
 * times here.
 */
import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { type GiftSound, glow } from '../gift_sound.ts';
import { thump } from '../noises/thump.ts';
import { notes } from '../notes.ts';

/**
 * `glow` gets `hugs` as the start of its note, while the other parts get it as `at`. Both give the
 * same time, because the two are added.
 */
const { lands, hugs } = timing.bear.moments;

/** Clumsy steps, a soft bump and a hug. */
export const sound: GiftSound = {
  weight: 'middle',
  parts: [
    {
      instrument: 'clarinet',
      notes: notes('0 D3 .13 .6, .17 F#3 .13 .6, .35 A3 .35 .65, .72 B3 .2 .55'),
      level: -2,
      side: -0.2,
      hall: -11,
    },
    {
      instrument: 'pizzicato',
      notes: notes('0 D4 .2 .5, .17 F#4 .2 .5, .35 D3+A4 .3 .65, .72 E4 .2 .5'),
      level: -2,
      side: 0.2,
    },
    { noise: () => thump(85, 0.3), at: lands, level: -8, hall: -16 },
    {
      instrument: 'strings',
      notes: notes('0 D3+A3+F#4 1.4 .55'),
      at: hugs,
      level: -3,
      hall: -5,
      swell: curve([0, 0.5], [0.35, 1], [0.8, 0.9], [1.5, 0]),
    },
    {
      instrument: 'musicBox',
      notes: notes('0 F#5 .5 .5, .17 A5 .5 .5, .34 E6 .5 .55, .68 D6 .8 .5'),
      at: hugs,
      side: 0.15,
      hall: -8,
    },
    {
      instrument: 'harp',
      notes: notes('0 D4 1 .5, .17 A4 1 .45, .34 D5 1 .45'),
      at: hugs,
      level: -5,
      side: -0.25,
      hall: -9,
    },
    glow(`${hugs} D4+F#4+A4 1 .5`, -9),
  ],
};
