import { curve } from './curve.ts';
import { beat, drum } from './drums.ts';
import type { Part } from './mixing.ts';
import { notes } from './notes.ts';

export interface GiftSound {
  /** The loudness of the gift: cheap gifts, which are sent often, are quiet, and expensive ones are loud. */
  weight: keyof typeof loudnessOf;
  parts: Part[];
}

/** The loudest 400 ms in LUFS. */
export const loudnessOf = { light: -19, middle: -16.5, grand: -14 } as const;

/** Humming voices with reverb only, as a common background of the gifts. */
export function glow(chord: string, level = -12): Part {
  return { instrument: 'humming', notes: notes(chord), level: level - 14, hall: 16 };
}

/** Quiet high bells. */
export function dust(at: number, seconds: number, level = -15, side = 0.2): Part {
  const fading = curve([0, 1], [seconds, 0]);
  return {
    instrument: 'drums',
    notes: beat(drum.bellTree, 'x', 0),
    at,
    level,
    side,
    hall: -4,
    swell: fading,
    tone: [{ kind: 'highpass', hertz: 5000 }],
  };
}

/** A Chinese cymbal at low speed. */
export function gong(at: number, level = -5): Part {
  const notes = beat(drum.chineseCymbal, 'X', 0);
  return { instrument: 'jazzDrums', notes, speed: 0.3, at, level, hall: -9 };
}

/** A single stroke on a crash cymbal. */
export function crash(at: number, level = -12): Part {
  return { instrument: 'orchestraDrums', notes: beat(drum.crash, 'x', 0), at, level, hall: -8 };
}
