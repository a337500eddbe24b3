import { timing } from '../../art/timing.ts';
import { beat, drum } from '../drums.ts';
import { crash, type GiftSound } from '../gift_sound.ts';
import type { Part } from '../mixing.ts';
import { notes } from '../notes.ts';

const { unfolds, bursts } = timing.mask.moments;
/** A sixteenth note at 128 beats per minute, so that the confetti bursts on a beat. */
const step = 0.117;

const samba = (which: number, pattern: string, level: number, side: number): Part => ({
  instrument: 'drums',
  notes: beat(which, pattern, step),
  at: bursts,
  level,
  side,
  hall: -13,
});

/** A whistle, and then samba drums. */
export const sound: GiftSound = {
  weight: 'middle',
  parts: [
    { instrument: 'drums', notes: beat(drum.highTimbale, 'x.xx.xox', bursts / 9), level: -8, side: 0.3 },
    { instrument: 'drums', notes: beat(drum.maracas, 'xooxoxox', bursts / 9), level: -15, side: -0.3 },
    { instrument: 'drums', notes: beat(drum.shortWhistle, 'x.xX', 0.14), at: unfolds, level: -9, side: 0.1, hall: -10 },
    samba(drum.surdo, 'o...X...o...X..x', -1, 0),
    samba(drum.bassDrum, 'x..xx..xx..xx', -8, 0),
    samba(drum.highTimbale, 'X.X.XX.X.X.XX.X.', -7, 0.35),
    samba(drum.tambourine, 'XooXXooXXooXXoXX', -13, -0.35),
    samba(drum.highAgogo, 'X.X...X..X......', -12, 0.5),
    samba(drum.lowAgogo, '....XX.....X.X..', -12, 0.5),
    samba(drum.snare, 'XooxoXoxXooxoXox', -14, -0.15),
    {
      instrument: 'trumpet',
      notes: notes(
        '0 F#4+D5 .2 .85, .35 F#4+D5 .1 .75, .585 A4+E5 .2 .85, .94 B4+F#5 .4 .9, 1.4 A4+E5 .1 .75, 1.64 F#4+D5 .4 .95',
      ),
      at: bursts,
      level: -2,
      side: 0.2,
      hall: -9,
    },
    {
      instrument: 'trombone',
      notes: notes(
        '0 D3+A3 .2 .8, .35 D3+A3 .1 .7, .585 G3+B3 .2 .8, .94 G3+D4 .4 .85, 1.4 A3+C#4 .1 .75, 1.64 D3+A3 .4 .95',
      ),
      at: bursts,
      level: -4,
      side: -0.2,
      hall: -9,
    },
    crash(bursts, -12),
    crash(bursts + 14 * step, -12),
  ],
};
