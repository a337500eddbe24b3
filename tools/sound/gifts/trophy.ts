import { timing } from '../../art/timing.ts';
import { curve } from '../curve.ts';
import { crash, type GiftSound } from '../gift_sound.ts';
import { crowd } from '../noises/crowd.ts';
import { notes, roll } from '../notes.ts';

const { lands, cheers } = timing.trophy.moments;
const call = `0 A4+D5 .16 .75, .22 A4+D5 .16 .75, ${cheers - lands} D5+F#5 1.1 .9`;
const answer = `0 D3+A3+F#4 .3 .75, ${cheers - lands} D3+A3+D4 1.2 .85`;
const holding = curve([cheers - lands, 1], [cheers - lands + 0.3, 0.7], [1.2, 0.9], [1.9, 0]);

/** A drum roll, and then a cheering stadium. */
export const sound: GiftSound = {
  weight: 'middle',
  parts: [
    { instrument: 'marchingSnare', notes: roll('D3', 0, lands, [0.35, 0.8]), level: -8, hall: -12 },
    { instrument: 'trumpet', notes: notes(call), at: lands, side: 0.2, hall: -8, swell: holding },
    { instrument: 'horns', notes: notes(answer), at: lands, level: -3, side: -0.25, hall: -7, swell: holding },
    { instrument: 'timpani', notes: notes(`0 A2 .4 .7, ${cheers - lands} D2 1.4 .85`), at: lands, level: -5, hall: -9 },
    { noise: () => crowd(2.1, curve([0, 0], [0.2, 1], [1, 0.8], [2.1, 0])), at: cheers, level: -7, hall: -6 },
    {
      instrument: 'glockenspiel',
      notes: notes('.1 F#5 .7 .5, .24 A5 .7 .5, .42 E6 1 .55'),
      at: cheers,
      level: -10,
      hall: -6,
    },
    { instrument: 'applause', notes: notes('0 C4 1.5 .8'), at: cheers, level: -11, hall: -8 },
    crash(cheers, -12),
  ],
};
