import type { Band } from './equaliser.ts';
import type { Instrument } from './instruments.ts';

export interface Player {
  instrument: Instrument;
  /** Decibels against the leading player. */
  level: number;
  side?: number;
  hall?: number;
  tone?: readonly Band[];
  /** How hard a usual note is played, 0 to 1. */
  force: number;
  /** Milliseconds behind the beat: leaning back. */
  late?: number;
  /**
   * What the player's signs mean.
   * chords: X x o strikes the chord, hard to soft; 1 to 4 plays one of its voices.
   * bass: R r the root, F f the fifth, O the octave, A a step towards the next root.
   * tune: 'A4:1.5 -:1', notes and rests with their beats.
   * A number is a drum that X x o strikes.
   * Everywhere '-' lets ring, '.' is silence and '|' ends a bar.
   */
  role: 'chords' | 'bass' | 'tune' | number;
  /** Lowest and highest note of chords and bass. */
  range?: [string, string];
  /** Milliseconds between the strings of a chord. */
  strum?: number;
}

export interface Section {
  chords: string;
  /** Who plays what; bars are repeated until the section ends. Who isn't named rests. */
  plays: Record<string, string>;
}

/** Music to talk over: soft, without voices, and with room where voices are. */
export interface Song {
  title: string;
  seed: number;
  beatsPerMinute: number;
  /** The first of two short notes takes this share of both: 0.5 is straight. */
  swing: number;
  /** Length of a short note, in beats. */
  shortNote: 0.5 | 0.25;
  players: Record<string, Player>;
  sections: Section[];
}
