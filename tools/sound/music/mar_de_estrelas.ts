import type { Song } from '../song.ts';

const harp = '12343234|12342432';
const waves = 'x-------';
const sky = 'Cmaj9 | Am7 | Fmaj9 | G9sus | Em7 | Am7 | Dm7 | G9sus';
const first = `-:1 E5:1 G5:2 | -:1 C5:1 E5:2 | -:1 A5:1 G5:2 | D5:3 -:1 | -:1 G5:1 B5:2 | A5:2 E5:2 | F5:2 A4:2 | D5:3 -:1`;
const second = `G5:1.5 E5:.5 D5:2 | E5:1 G5:1 A5:2 | C5:1 E5:1 A5:2 | G5:1 D5:3 | B5:1.5 G5:.5 E5:2 | C5:1 E5:1 A4:2
  | -:1 D5:1 F5:1 A5:1 | G5:3 -:1`;
const depth = 'Fmaj9 | Em7 | Dm7 | Am7 | Fmaj9 | Em7 | Dm7 | G9sus';
const cello = `A3:3 G3:1 | B3:2 G3:2 | A3:3 F3:1 | E3:3 -:1 | C4:2 A3:2 | B3:3 G3:1 | F3:2 A3:2 | G3:3 -:1`;

/** Harp, celesta, piano and cello: very slow and quiet. */
export const song: Song = {
  title: 'Mar de estrelas',
  seed: 130,
  beatsPerMinute: 62,
  swing: 0.5,
  shortNote: 0.5,
  players: {
    harp: {
      instrument: 'harp',
      role: 'chords',
      range: ['C3', 'A4'],
      level: 0,
      side: -0.3,
      hall: -7,
      force: 0.45,
      tone: [{ kind: 'lowpass', hertz: 5000 }],
    },
    choir: {
      instrument: 'humming',
      role: 'chords',
      range: ['E3', 'C5'],
      level: -10,
      side: 0.1,
      hall: -4,
      force: 0.4,
      tone: [{ kind: 'lowpass', hertz: 1800 }],
    },
    strings: {
      instrument: 'strings',
      role: 'chords',
      range: ['G3', 'E5'],
      level: -11,
      side: -0.1,
      hall: -4,
      force: 0.4,
      tone: [{ kind: 'lowpass', hertz: 2200 }],
    },
    bass: {
      instrument: 'doubleBass',
      role: 'bass',
      range: ['E1', 'D#2'],
      level: -8,
      hall: -16,
      force: 0.5,
      tone: [{ kind: 'lowpass', hertz: 1200 }],
    },
    celesta: { instrument: 'celesta', role: 'tune', level: -4, side: 0.3, hall: -5, force: 0.42, late: 14 },
    piano: { instrument: 'piano', role: 'tune', level: -2, side: 0.1, hall: -6, force: 0.4, late: 14 },
    cello: { instrument: 'cello', role: 'tune', level: -3, side: 0.2, hall: -5, force: 0.5, late: 10 },
  },
  sections: [
    { chords: 'Cmaj9 | Am7', plays: { harp } },
    { chords: sky, plays: { harp, choir: waves, celesta: first } },
    { chords: sky, plays: { harp, bass: 'R-------', strings: waves, piano: second } },
    { chords: depth, plays: { harp, bass: 'R-------', choir: waves, cello } },
    { chords: sky, plays: { harp, bass: 'R-------', strings: waves, celesta: first } },
    {
      chords: 'Fmaj9 | G9sus | C6/9',
      plays: { harp: '12343234|12342432|X-------', choir: waves, piano: 'A5:2 E5:2 | D5:2 G4:2 | E5:4' },
    },
  ],
};
