import type { Part } from './mixing.ts';

/** A sound of the app itself, such as a ringtone. */
export interface SignalSound {
  seconds: number;
  /** The loudest 400 ms in LUFS. */
  loudness: number;
  parts: Part[];
}
