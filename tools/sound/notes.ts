import { randomNumbers } from '../sample_clips/brush.ts';

export interface Note {
  /** Seconds from the start of the part. */
  start: number;
  seconds: number;
  /** Middle C is 60. */
  pitch: number;
  /** The velocity, from 0 to 1. */
  force: number;
}

const steps: Record<string, number> = { C: 0, D: 2, E: 4, F: 5, G: 7, A: 9, B: 11 };
const signs: Record<string, number> = { '': 0, '#': 1, b: -1 };

/** Returns the MIDI pitch of a note: 66 for 'F#4'. */
export function pitchOf(name: string): number {
  const [, letter, sign, octave] = /^([A-G])([#b]?)(-?\d)$/.exec(name) ?? [];
  if (!letter) throw new Error(`No such note: ${name}`);
  return 12 * (Number(octave) + 1) + steps[letter]! + signs[sign!]!;
}

/** Parses notes and chords with their times: 'start pitch+pitch seconds force', separated by commas. */
export function notes(text: string): Note[] {
  const random = randomNumbers(text.length);
  return text.split(',').flatMap((entry) => {
    const [start, chord, seconds, force] = entry.trim().split(/\s+/);
    // The notes of a chord start and sound slightly different, as if played by hand.
    return chord!.split('+').map((pitch, index) => ({
      start: Number(start) + (index > 0 ? 0.012 * random() : 0),
      seconds: Number(seconds),
      pitch: pitchOf(pitch),
      force: Number(force) * (0.95 + 0.1 * random()),
    }));
  });
}

interface Run {
  from: number;
  to: number;
  /** The length of each note. */
  seconds: number;
  /** Of the first and the last note. */
  force: [number, number];
  /** Above 1 the run speeds up, below 1 it slows down. */
  rush?: number;
}

/** A sequence of notes. The last one starts at `to`. */
export function run(pitches: string, { from, to, seconds, force, rush = 1 }: Run): Note[] {
  const names = pitches.split(' ');
  const random = randomNumbers(pitches.length);
  return names.map((name, index) => {
    const share = names.length > 1 ? index / (names.length - 1) : 1;
    // The first and the last note stay exactly in time.
    const isBetween = share > 0 && share < 1;
    return {
      start: from + (to - from) * share ** (1 / rush) + (isBetween ? 0.006 * (random() - 0.5) : 0),
      seconds,
      pitch: pitchOf(name),
      force: (force[0] + (force[1] - force[0]) * share) * (0.95 + 0.1 * random()),
    };
  });
}

/** A drum roll that gets louder or softer. */
export function roll(pitch: string, from: number, to: number, force: [number, number]): Note[] {
  const strokes = Math.round((to - from) * 13);
  return run(Array(strokes).fill(pitch).join(' '), { from, to: to - 0.07, seconds: 0.12, force });
}
