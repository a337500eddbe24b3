import type { Band } from './equaliser.ts';
import type { Instrument } from './instruments.ts';

export interface Player {
  instrument: Instrument;
  /** Decibels relative to the leading player. */
  level: number;
  side?: number;
  hall?: number;
  tone?: readonly Band[];
  /** The velocity of a normal note, from 0 to 1. */
  force: number;
  /** Milliseconds behind the beat, for a relaxed feel. */
  late?: number;
  /**
   * How the player's pattern is read.
   * - chords: X, x and o play the chord, from loud to soft; 1 to 4 play one of its voices.
   * - bass: R and r play the root, F and f the fifth, O the octave, and A a step towards the next root.
   * - tune: 'A4:1.5 -:1' are notes and rests with their beats.
   * - A number is a drum, which X, x and o strike. In all of them, '-' lets the note ring, '.' is silence and '|' ends
   *   a bar.
   */
  role: 'chords' | 'bass' | 'tune' | number;
  /** The lowest and highest note of chords and bass. */
  range?: [string, string];
  /** Milliseconds between the strings of a chord. */
  strum?: number;
}

export interface Section {
  chords: string;
  /**
   * The players' patterns, in the notation of `Player.role`. They are repeated until the section ends. Players without
   * one rest.
   */
  plays: Record<string, string>;
}

/** Quiet background music without vocals, and with little energy in the range of voices. */
export interface Song {
  title: string;
  seed: number;
  beatsPerMinute: number;
  /** The share of the first of two short notes: 0.5 is without swing. */
  swing: number;
  /** The length of a short note in beats. */
  shortNote: 0.5 | 0.25;
  players: Record<string, Player>;
  sections: Section[];
}
