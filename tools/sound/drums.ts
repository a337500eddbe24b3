import type { Note } from './notes.ts';

/** The MIDI pitches of the sound font's drums. */
export const drum = {
  bassDrum: 36,
  sideStick: 37,
  snare: 38,
  clap: 39,
  brushedSnare: 40,
  closedHat: 42,
  chineseCymbal: 52,
  tambourine: 54,
  crash: 57,
  highTimbale: 65,
  highAgogo: 67,
  lowAgogo: 68,
  maracas: 70,
  shortWhistle: 71,
  bellTree: 84,
  surdo: 87,
} as const;

const forces: Record<string, number> = { X: 0.95, x: 0.7, o: 0.45 };

/**
 * Parses a drum pattern: X, x and o are strokes from loud to soft, and other signs are rests. Each takes `step`
 * seconds.
 */
export function beat(pitch: number, pattern: string, step: number): Note[] {
  return [...pattern].flatMap((sign, index) => {
    const force = forces[sign];
    // A long note, because the drum would stop where the note ends.
    return force ? [{ start: index * step, seconds: 3, pitch, force }] : [];
  });
}
