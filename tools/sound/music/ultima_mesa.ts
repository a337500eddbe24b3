import { drum } from '../drums.ts';
import type { Section, Song } from '../song.ts';

const piano = '...x-..o|x-...x--|...x-.x-|..x--...';
const bass = 'R-F-O-A-';
const brush = 'x.oxx.ox';
const hat = '..x...x.';
const trio = { piano, bass, brush, hat };

const table = 'Dm7 | G13 | Cmaj9 | Am7 | Em7 | Am7 | Dm7 G13 | C6/9';
const theme = `-:.5 A4:.5 C5:.5 D5:.5 F5:2 | D5:1 B4:.5 G4:2.5 | -:.5 G4:.5 B4:.5 D5:.5 E5:2 | C5:1 A4:3
  | -:.5 B4:.5 D5:.5 E5:.5 G5:2 | E5:1.5 C5:.5 A4:2 | F5:.5 D5:.5 A4:1 B4:1 D5:1 | G4:3 -:1`;
const reply = `F5:1.5 D5:.5 A4:2 | -:.5 B4:.5 D5:.5 G5:.5 A5:2 | G5:1 E5:.5 D5:2.5 | -:1 E5:.5 C5:.5 A4:2
  | B4:.5 D5:.5 G5:1 E5:2 | -:.5 A4:.5 C5:.5 E5:.5 G5:2 | A5:1 F5:1 D5:1 B4:1 | E5:2 -:2`;
const solo = `D5:.5 F5:.5 A5:.5 C6:.5 A5:1 F5:1 | -:.5 D5:.5 B4:.5 A4:.5 G4:2 | B4:.5 D5:.5 E5:.5 G5:.5 B5:1 G5:1
  | E5:.5 C5:.5 A4:3 | G5:.5 E5:.5 D5:.5 B4:.5 E5:2 | -:1 A4:.5 C5:.5 E5:1 D5:1 | F5:.5 A5:.5 D5:1 G5:.5 D5:.5 B4:1
  | A4:.5 D5:.5 E5:1 G5:2`;
const bridge: Section = {
  chords: 'Fmaj9 | Fm6 | Em7 | Am7 | Dm7 | G13 | C6/9 | C6/9',
  plays: {
    ...trio,
    saxophone: `A5:1.5 G5:.5 E5:2 | G#5:1.5 F5:.5 D5:2 | G5:1.5 E5:.5 B4:2 | -:.5 C5:.5 E5:.5 G5:.5 A5:2
      | F5:1 D5:1 C5:2 | B4:1 D5:1 G5:2 | E5:3 -:1 | -:2 G4:1 A4:1`,
  },
};

/** A jazz trio with saxophone and guitar, as in a bar before it closes. */
export const song: Song = {
  title: 'Última mesa',
  seed: 150,
  beatsPerMinute: 118,
  swing: 0.63,
  shortNote: 0.5,
  players: {
    piano: {
      instrument: 'piano',
      role: 'chords',
      range: ['E3', 'C5'],
      level: 0,
      side: -0.25,
      hall: -12,
      force: 0.45,
      late: 6,
      tone: [{ kind: 'lowpass', hertz: 4500 }],
    },
    bass: {
      instrument: 'doubleBass',
      role: 'bass',
      range: ['G1', 'F#2'],
      level: -3,
      hall: -22,
      force: 0.62,
      tone: [{ kind: 'lowpass', hertz: 1800 }],
    },
    brush: {
      instrument: 'brushes',
      role: drum.brushedSnare,
      level: -15,
      side: 0.2,
      hall: -18,
      force: 0.45,
      tone: [{ kind: 'lowpass', hertz: 7000 }],
    },
    hat: {
      instrument: 'brushes',
      role: drum.closedHat,
      level: -20,
      side: 0.3,
      hall: -20,
      force: 0.45,
      tone: [{ kind: 'lowpass', hertz: 8000 }],
    },
    saxophone: {
      instrument: 'saxophone',
      role: 'tune',
      level: -4,
      side: 0.1,
      hall: -8,
      force: 0.5,
      late: 22,
      tone: [{ kind: 'lowpass', hertz: 3000 }],
    },
    guitar: { instrument: 'jazzGuitar', role: 'tune', level: -1, side: 0.3, hall: -10, force: 0.55, late: 18 },
  },
  sections: [
    { chords: 'Dm7 | G13 | Em7 | Am7', plays: trio },
    { chords: table, plays: { ...trio, saxophone: theme } },
    { chords: table, plays: { ...trio, saxophone: reply } },
    bridge,
    { chords: table, plays: { ...trio, saxophone: theme } },
    { chords: table, plays: { ...trio, guitar: solo } },
    { chords: table, plays: { ...trio, guitar: reply } },
    bridge,
    { chords: table, plays: { ...trio, saxophone: theme } },
    {
      chords: 'Dm7 | G13 | C6/9 | C6/9',
      plays: {
        piano: '...x-..o|x-...x--|x---x---|X-------',
        bass: 'R-F-O-A-|R-F-O-A-|R---F---|R-------',
        brush: 'x.oxx.ox|x.oxx.ox|x.o.x...|x.......',
        saxophone: 'A4:1 D5:1 F5:2 | D5:1 B4:1 G4:2 | A4:1 D5:1 E5:2 | G5:4',
      },
    },
  ],
};
