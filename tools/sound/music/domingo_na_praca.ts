import { drum } from '../drums.ts';
import type { Song } from '../song.ts';

const guitar = 'x--x--x- -x--x-x-|x--x--x- -x-x--x-';
const bass = 'R--rF--f R--rF--A';
const surdo = 'o...X... o...X..o';
const tambourine = 'x.oxx.ox x.oxx.ox|x.oxx.ox x.oxxoxo';
const bell = 'x.x..x.x .x..x.x.';
const rhythm = { guitar, bass, surdo, tambourine };

const square = 'G6/9 | Em7 | Am7 | D13 | Bm7 | Em7 | Am7 D13 | G6/9';
const first = `-:.5 D5:.5 E5:.5 D5:.5 B4:1 D5:1 | E5:.5 G5:.5 E5:.5 D5:.5 B4:2 | -:.5 C5:.5 E5:.5 G5:.5 A5:1 G5:1
  | F#5:.5 E5:.5 D5:.5 B4:.5 A4:2 | -:.5 D5:.5 F#5:.5 A5:.5 B5:1 A5:1 | G5:.5 E5:.5 D5:.5 B4:.5 E5:2
  | C5:.5 D5:.5 E5:1 F#5:.5 E5:.5 D5:1 | G5:1 D5:1 B4:1 -:1`;
const second = `D5:.75 E5:.25 G5:.5 B5:.5 A5:1 G5:1 | E5:.75 G5:.25 B5:.5 G5:.5 E5:2 | A5:.75 G5:.25 E5:.5 C5:.5 E5:2
  | D5:.5 F#5:.5 A5:.5 F#5:.5 D5:2 | F#5:.75 A5:.25 B5:.5 A5:.5 F#5:1 D5:1 | E5:.5 D5:.5 B4:.5 D5:.5 G5:2
  | E5:.5 C5:.5 A4:1 B4:.5 D5:.5 F#5:1 | G5:2 -:2`;
const fair = 'Cmaj9 | Bm7 | Am7 | D13 | Cmaj9 | Bm7 Em7 | Am7 D13 | G6/9';
const answer = `E5:1.5 G5:.5 B5:1 G5:1 | F#5:1.5 D5:.5 A4:2 | C5:.5 E5:.5 G5:1 E5:1 C5:1 | B4:.5 D5:.5 F#5:1 E5:2
  | G5:1.5 E5:.5 D5:1 E5:1 | D5:1 F#5:1 G5:1 E5:1 | A5:1 G5:1 F#5:1 D5:1 | D5:3 -:1`;

/** Clarinet, flute and marimba over a light samba. */
export const song: Song = {
  title: 'Domingo na praça',
  seed: 110,
  beatsPerMinute: 100,
  swing: 0.54,
  shortNote: 0.25,
  players: {
    guitar: {
      instrument: 'nylonGuitar',
      role: 'chords',
      range: ['G3', 'D5'],
      level: 0,
      side: -0.3,
      force: 0.55,
      strum: 7,
      tone: [{ kind: 'lowpass', hertz: 6500 }],
    },
    bass: {
      instrument: 'doubleBass',
      role: 'bass',
      range: ['G1', 'F#2'],
      level: -6,
      hall: -24,
      force: 0.65,
      tone: [{ kind: 'lowpass', hertz: 1800 }],
    },
    surdo: { instrument: 'drums', role: drum.surdo, level: -11, hall: -18, force: 0.6, late: 3 },
    tambourine: {
      instrument: 'drums',
      role: drum.tambourine,
      level: -20,
      side: 0.35,
      hall: -18,
      force: 0.45,
      tone: [{ kind: 'lowpass', hertz: 8000 }],
    },
    bell: {
      instrument: 'drums',
      role: drum.lowAgogo,
      level: -21,
      side: -0.4,
      hall: -14,
      force: 0.4,
      tone: [{ kind: 'lowpass', hertz: 4000 }],
    },
    clarinet: {
      instrument: 'clarinet',
      role: 'tune',
      level: -4,
      side: 0.15,
      hall: -9,
      force: 0.55,
      late: 8,
      tone: [{ kind: 'lowpass', hertz: 3500 }],
    },
    flute: {
      instrument: 'flute',
      role: 'tune',
      level: -5,
      side: 0.3,
      hall: -8,
      force: 0.55,
      late: 8,
      tone: [{ kind: 'lowpass', hertz: 3000 }],
    },
    marimba: { instrument: 'marimba', role: 'tune', level: -3, side: -0.15, hall: -10, force: 0.55, late: 6 },
  },
  sections: [
    { chords: 'G6/9 | Em7 | Am7 | D13', plays: { guitar, tambourine, surdo } },
    { chords: square, plays: { ...rhythm, clarinet: first } },
    { chords: square, plays: { ...rhythm, bell, clarinet: second } },
    { chords: fair, plays: { ...rhythm, flute: answer } },
    { chords: square, plays: { ...rhythm, bell, marimba: first } },
    { chords: fair, plays: { ...rhythm, flute: answer } },
    { chords: square, plays: { ...rhythm, bell, clarinet: second } },
    {
      chords: 'Am7 | D13 | G6/9 | G6/9',
      plays: {
        guitar: 'x--x--x- -x--x-x-|x--x--x- -x-x--x-|x--x--x- -x--x-x-|X------- --------',
        bass: 'R--rF--f R--rF--A|R--rF--f R--rF--A|R--rF--f R-------|R------- --------',
        surdo: 'o...X... o...X...|o...X... o...X...|o...X... o...X...|X....... ........',
        tambourine: 'x.oxx.ox x.oxx.ox|x.oxx.ox x.oxx.ox|x.oxx.ox x.oxx...|X....... ........',
        clarinet: 'C5:.5 E5:.5 G5:1 A5:1 E5:1 | F#5:1 D5:1 A4:2 | B4:.5 D5:.5 E5:1 G5:1 D5:1 | G5:3 -:1',
      },
    },
  ],
};
