import type { Part } from './mixing.ts';

/** What the app itself plays to be noticed. */
export interface SignalSound {
  seconds: number;
  /** LUFS of the loudest 400 ms. */
  loudness: number;
  parts: Part[];
}
