import { drum } from '../drums.ts';
import type { Section, Song } from '../song.ts';

const guitar = 'x-.x--.x|--x-.x-.|x-.x--.x|--x--xo.';
const bass = 'R--fF--r|R--fF--A';
const shaker = 'xoxoxoxo|xoxxoxoo';
const stick = 'x..x..x.|..x..x..';
const rhythm = { guitar, bass, shaker, stick };

const theme =
  'Dmaj9 | Bm9 | Em7 | A13 | F#m7 | Bm7 | Gmaj9 | Gm6 | Dmaj9 | Bm9 | Em9 | Gm6 | F#m7 | Bm7 | Em9 A13 | D6/9';
const melody = `-:.5 A4:.5 D5:.5 E5:.5 F#5:2 | E5:.5 D5:1 B4:2.5 | -:.5 B4:.5 D5:.5 E5:.5 G5:2 | F#5:.5 E5:1 C#5:2.5
  | -:.5 C#5:.5 E5:.5 F#5:.5 A5:2 | F#5:.5 E5:1 D5:2.5 | -:.5 B4:.5 D5:.5 F#5:.5 A5:1 F#5:1 | E5:1.5 D5:.5 A#4:2
  | A4:1.5 D5:.5 F#5:2 | E5:1 C#5:.5 B4:2.5 | -:.5 E5:.5 G5:.5 F#5:.5 D5:2 | -:.5 D5:.5 E5:.5 G5:.5 A#5:2
  | A5:1.5 F#5:.5 E5:2 | -:.5 C#5:.5 D5:.5 E5:.5 F#5:2 | E5:1 D5:1 C#5:1 B4:1 | A4:3 -:1`;
const solo = `-:1 F#5:.5 E5:.5 C#5:.5 A4:1.5 | -:.5 D5:.5 C#5:.5 B4:.5 A4:.5 F#4:1.5 | G4:.5 B4:.5 D5:.5 F#5:.5 E5:2
  | -:.5 G5:.5 F#5:.5 E5:.5 C#5:2 | E5:1 C#5:.5 A4:.5 E4:2 | -:.5 F#4:.5 A4:.5 C#5:.5 D5:2 | F#5:.5 D5:.5 B4:.5 A4:.5 D5:2
  | -:.5 A#4:.5 D5:.5 E5:.5 G5:2 | F#5:1.5 A5:.5 E5:2 | -:1 D5:.5 C#5:.5 B4:2 | D5:.5 E5:.5 G5:.5 B5:.5 F#5:2
  | G5:.5 E5:.5 D5:.5 A#4:.5 G4:2 | A4:.5 C#5:.5 E5:.5 F#5:.5 A5:2 | F#5:1 D5:1 C#5:2
  | B4:.5 D5:.5 G5:.5 F#5:.5 E5:.5 C#5:1.5 | A4:1 F#4:2 -:1`;
const bridge: Section = {
  chords:
    'Gmaj9 | Gmaj9 | F#m7 | F#m7 | Em9 | A13 | Dmaj9 | Dmaj9 | Gmaj9 | Gm6 | F#m7 | Bm7 | Em9 | Em9 | A9sus | A13',
  plays: {
    ...rhythm,
    vibraphone: `D5:2 B4:1 A4:1 | B4:3 -:1 | C#5:2 A4:1 F#4:1 | A4:3 -:1 | B4:1.5 D5:.5 E5:1 F#5:1 | E5:1.5 C#5:2.5
      | F#5:1.5 E5:.5 C#5:1 A4:1 | E5:3 -:1 | D5:2 F#5:1 A5:1 | A#5:1.5 G5:.5 E5:2 | A5:1.5 E5:.5 C#5:2
      | D5:1.5 C#5:.5 B4:2 | E5:1.5 G5:.5 B5:2 | F#5:3 -:1 | E5:1 D5:1 B4:2 | C#5:2 B4:1 -:1`,
  },
};

/** A bossa nova with flute, vibraphone and jazz guitar. */
export const song: Song = {
  title: 'Varanda',
  seed: 60,
  beatsPerMinute: 126,
  swing: 0.52,
  shortNote: 0.5,
  players: {
    guitar: {
      instrument: 'nylonGuitar',
      role: 'chords',
      range: ['G3', 'D5'],
      level: 0,
      side: -0.25,
      force: 0.55,
      strum: 8,
      tone: [{ kind: 'lowpass', hertz: 6500 }],
    },
    bass: {
      instrument: 'doubleBass',
      role: 'bass',
      range: ['G1', 'F#2'],
      level: -5,
      hall: -24,
      force: 0.65,
      late: 4,
      tone: [{ kind: 'lowpass', hertz: 1800 }],
    },
    shaker: { instrument: 'drums', role: drum.maracas, level: -18, side: 0.35, hall: -18, force: 0.5 },
    stick: { instrument: 'drums', role: drum.sideStick, level: -15, side: 0.15, force: 0.45, late: 3 },
    flute: {
      instrument: 'flute',
      role: 'tune',
      level: -4,
      side: 0.15,
      hall: -8,
      force: 0.55,
      late: 12,
      tone: [{ kind: 'lowpass', hertz: 2500 }],
    },
    vibraphone: { instrument: 'vibraphone', role: 'tune', level: -3, side: 0.3, hall: -9, force: 0.5, late: 10 },
    jazzGuitar: { instrument: 'jazzGuitar', role: 'tune', level: -2, side: 0.2, hall: -10, force: 0.6, late: 14 },
  },
  sections: [
    { chords: 'Dmaj9 | Bm9 | Em9 | A13', plays: { guitar, bass, shaker } },
    { chords: theme, plays: { ...rhythm, flute: melody } },
    bridge,
    { chords: theme, plays: { ...rhythm, jazzGuitar: solo } },
    { chords: theme, plays: { ...rhythm, flute: melody } },
    {
      chords: 'Gmaj9 | Gm6 | Dmaj9 | D6/9',
      plays: {
        guitar: 'x-.x--.x|--x-.x-.|x-.x--x-|x-------',
        bass: 'R--fF--A|R--fF--A|R--fF---|R-------',
        shaker: 'xoxoxoxo|xoxoxoxo|xoxoxo..|........',
        flute: '-:.5 F#5:.5 A5:1 B5:2 | A#5:1 G5:1 E5:2 | F#5:1 E5:1 A5:2 | A5:4',
      },
    },
  ],
};
