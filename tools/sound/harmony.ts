import type { Note } from './notes.ts';

const names = ['C', 'C#', 'D', 'D#', 'E', 'F', 'F#', 'G', 'G#', 'A', 'A#', 'B'];
/** All gifts use this key, so that their sounds can overlap. */
const dMajor = ['D', 'E', 'F#', 'G', 'A', 'B', 'C#'];

export function nameOf(pitch: number): string {
  return `${names[pitch % 12]}${Math.floor(pitch / 12) - 1}`;
}

export function foreignNotes(notes: readonly Note[]): string[] {
  const foreign = notes.filter(({ pitch }) => !dMajor.includes(names[pitch % 12]!));
  return [...new Set(foreign.map(({ pitch }) => `${nameOf(pitch)} isn't of the key`))];
}

/** Returns notes a semitone apart that sound together for long. */
export function clashes(notes: readonly Note[]): string[] {
  const found = notes.flatMap((low) =>
    notes
      .filter((high) => high.pitch > low.pitch && (high.pitch - low.pitch) % 12 === 1)
      .filter((high) => together(low, high) > 0.3)
      .map((high) => `${nameOf(low.pitch)} rubs against ${nameOf(high.pitch)} at ${high.start.toFixed(1)} s`),
  );
  return [...new Set(found)];
}

function together(one: Note, other: Note): number {
  return Math.min(one.start + one.seconds, other.start + other.seconds) - Math.max(one.start, other.start);
}
