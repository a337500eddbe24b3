import { drum } from '../drums.ts';
import type { Song } from '../song.ts';

const picking = '13243243|13243234';
const bass = 'R---f-r-|R-----r-';
const strings = 'x-------';
const shaker = 'xoxoxoxo';

const garden = 'Dadd9 | Bm7 | Gadd9 | A9sus | D/F# | Em7 | Gmaj7 | A9sus';
const first = `F#4:1 A4:1 E5:2 | D5:3 -:1 | B4:1 D5:1 A4:2 | B4:1 A4:1 E4:2
  | F#4:1 A4:1 D5:2 | E5:1 D5:1 B4:2 | D5:1.5 F#5:.5 D5:1 B4:1 | A4:3 -:1`;
const second = `F#5:1.5 E5:.5 D5:1 A4:1 | B4:1 D5:1 F#5:2 | A5:1 G5:1 D5:2 | E5:3 -:1
  | F#5:1.5 A5:.5 F#5:1 D5:1 | E5:1 G5:1 B4:2 | D5:1 F#5:1 B5:2 | A5:1 G5:1 E5:2`;
const sky = 'Bm7 | Gmaj7 | Dadd9 | A | Bm7 | Gmaj7 | Em7 | A9sus';
const cello = `F#3:3 E3:1 | D3:3 -:1 | F#3:2 A3:2 | E3:3 -:1 | F#3:2 B3:2 | A3:1 G3:1 D3:2 | G3:2 B3:2 | A3:3 -:1`;

/** Guitars, piano and cello: calm and hopeful. */
export const song: Song = {
  title: 'Depois da chuva',
  seed: 80,
  beatsPerMinute: 84,
  swing: 0.5,
  shortNote: 0.5,
  players: {
    guitar: {
      instrument: 'steelGuitar',
      role: 'chords',
      range: ['D3', 'B4'],
      level: 0,
      side: -0.3,
      force: 0.5,
      tone: [{ kind: 'lowpass', hertz: 6000 }],
    },
    strummed: {
      instrument: 'nylonGuitar',
      role: 'chords',
      range: ['G3', 'D5'],
      level: -8,
      side: 0.35,
      force: 0.42,
      strum: 17,
      tone: [{ kind: 'lowpass', hertz: 5000 }],
    },
    bass: {
      instrument: 'doubleBass',
      role: 'bass',
      range: ['G1', 'F#2'],
      level: -7,
      hall: -22,
      force: 0.55,
      late: 6,
      tone: [{ kind: 'lowpass', hertz: 1500 }],
    },
    strings: {
      instrument: 'strings',
      role: 'chords',
      range: ['D3', 'B4'],
      level: -11,
      hall: -5,
      force: 0.45,
      tone: [{ kind: 'lowpass', hertz: 2500 }],
    },
    piano: { instrument: 'piano', role: 'tune', level: -2, side: 0.1, hall: -8, force: 0.42, late: 10 },
    cello: { instrument: 'cello', role: 'tune', level: -3, side: 0.2, hall: -7, force: 0.55, late: 10 },
    shaker: { instrument: 'drums', role: drum.maracas, level: -20, side: -0.3, hall: -16, force: 0.4 },
  },
  sections: [
    { chords: 'Dadd9 | Bm7 | Gadd9 | A9sus', plays: { guitar: picking } },
    { chords: garden, plays: { guitar: picking, bass: 'R-------', piano: first } },
    { chords: garden, plays: { guitar: picking, bass, strings, shaker, piano: second } },
    { chords: sky, plays: { guitar: picking, strummed: 'x-----o-', bass, strings, shaker, cello } },
    { chords: garden, plays: { guitar: picking, strummed: 'x-----o-|x---o---', bass, strings, shaker, piano: first } },
    { chords: garden, plays: { guitar: picking, strummed: 'x-----o-', bass, strings, shaker, piano: second } },
    {
      chords: 'Gadd9 | A9sus | Dadd9 | Dadd9',
      plays: {
        guitar: '13243243|13243234|13243243|X-------',
        bass: 'R-------',
        strings,
        piano: 'B4:1 D5:1 A5:2 | G5:1 E5:1 B4:2 | A4:1 D5:1 F#5:2 | E5:1 D5:3',
      },
    },
  ],
};
