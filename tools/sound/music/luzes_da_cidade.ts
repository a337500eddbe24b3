import { drum } from '../drums.ts';
import type { Song } from '../song.ts';

const keys = 'X-----x- --o-----|X-----o- --x---o-';
const bass = 'R-----r- --F---A-|R-----r- F---r---';
const kick = 'X......x ..X.....|X......x ..x..o..';
const stick = '....x... ....x...|....x... ....x..o';
const hat = 'x.o.x.oo x.o.x.o.|x.o.x.o. x.oox.o.';
const rhythm = { keys, bass, kick, stick, hat };

const street = 'Bm7 | Gmaj9 | Em7 | F#m7 | Bm7 | Gmaj9 | Em7 A13 | Dmaj9';
const first = `-:1 F#5:.5 E5:.5 D5:1 A4:1 | B4:3 -:1 | -:1 D5:.5 E5:.5 G5:1 F#5:1 | E5:1 C#5:3
  | -:1 F#5:.5 A5:.5 F#5:1 E5:1 | D5:3 -:1 | B4:1 D5:1 C#5:1 E5:1 | A4:3 -:1`;
const second = `F#5:1.5 A5:.5 D5:2 | -:1 B4:.5 D5:.5 A5:2 | G5:1.5 F#5:.5 D5:2 | -:1 C#5:.5 E5:.5 A4:2
  | D5:1.5 C#5:.5 F#5:2 | -:1 F#5:.5 D5:.5 B4:2 | E5:1 G5:1 F#5:1 C#5:1 | E5:3 -:1`;

/** Electric piano, vibraphone and muted trumpet: slow, for late evenings. */
export const song: Song = {
  title: 'Luzes da cidade',
  seed: 70,
  beatsPerMinute: 76,
  swing: 0.58,
  shortNote: 0.25,
  players: {
    keys: {
      instrument: 'electricPiano',
      role: 'chords',
      range: ['F#3', 'D5'],
      level: 0,
      side: -0.15,
      hall: -14,
      force: 0.5,
      late: 8,
      strum: 12,
      tone: [{ kind: 'lowpass', hertz: 3500 }],
    },
    bass: {
      instrument: 'electricBass',
      role: 'bass',
      range: ['G1', 'F#2'],
      level: -4,
      hall: -30,
      force: 0.62,
      late: 12,
      tone: [{ kind: 'lowpass', hertz: 1500 }],
    },
    kick: {
      instrument: 'drums',
      role: drum.bassDrum,
      level: -9,
      hall: -26,
      force: 0.7,
      tone: [{ kind: 'lowpass', hertz: 2000 }],
    },
    stick: { instrument: 'drums', role: drum.sideStick, level: -12, force: 0.55, late: 14 },
    hat: {
      instrument: 'drums',
      role: drum.closedHat,
      level: -18,
      side: 0.25,
      hall: -20,
      force: 0.5,
      late: 4,
      tone: [{ kind: 'lowpass', hertz: 9000 }],
    },
    vibraphone: { instrument: 'vibraphone', role: 'tune', level: -5, side: 0.3, hall: -8, force: 0.45, late: 16 },
    trumpet: {
      instrument: 'mutedTrumpet',
      role: 'tune',
      level: -7,
      side: 0.1,
      hall: -5,
      force: 0.5,
      late: 20,
      tone: [{ kind: 'lowpass', hertz: 3000 }],
    },
    strings: {
      instrument: 'strings',
      role: 'chords',
      range: ['D4', 'F#5'],
      level: -13,
      hall: -5,
      force: 0.45,
      tone: [{ kind: 'lowpass', hertz: 2500 }],
    },
  },
  sections: [
    { chords: 'Bm7 | Gmaj9 | Em7 | F#m7', plays: { keys, hat } },
    { chords: street, plays: { ...rhythm, vibraphone: first } },
    { chords: street, plays: { ...rhythm, vibraphone: second } },
    {
      chords: 'Gmaj9 | A9sus | F#m7 | Bm7 | Em7 | F#m7 | Gmaj9 | A9sus',
      plays: {
        keys,
        bass: 'R------- --------',
        hat,
        strings: 'x------- --------',
        trumpet: `D5:3 B4:1 | B4:1 E5:3 | C#5:3 A4:1 | D5:3 -:1 | G5:2 F#5:2 | E5:2 A4:2 | B4:1 D5:1 A5:2 | F#5:1 E5:3`,
      },
    },
    { chords: street, plays: { ...rhythm, strings: 'x------- --------', vibraphone: first } },
    {
      chords: 'Bm7 | Gmaj9 | Em7 A13 | Dmaj9',
      plays: {
        keys: 'X-----x- --o-----|X-----o- --x-----|X------- X-------|X------- --------',
        bass: 'R-----r- --F---A-|R-----r- --F---A-|R------- R-------|R------- --------',
        hat: 'x.o.x.o. x.o.x.o.|x.o.x.o. x.o.x.o.|x.o.x.o. x.......|........ ........',
        vibraphone: '-:1 F#5:.5 E5:.5 D5:2 | -:1 B4:.5 D5:.5 F#5:2 | G5:1 F#5:1 E5:1 C#5:1 | F#5:4',
      },
    },
  ],
};
