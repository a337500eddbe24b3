import type { Band } from './equaliser.ts';

/** Reduces low mids and harsh highs, which phones emphasise, and brightens the highest tones. */
export const clearTone: readonly Band[] = [
  { kind: 'highpass', hertz: 45 },
  { kind: 'bell', hertz: 280, decibels: -1.5, sharpness: 1 },
  { kind: 'bell', hertz: 3600, decibels: -2, sharpness: 0.8 },
  { kind: 'highShelf', hertz: 8000, decibels: 2 },
];

/** Leaves out 1 to 4 kHz, which is important for understanding speech, because people talk over the music. */
export const roomForVoices: readonly Band[] = [
  { kind: 'highpass', hertz: 45 },
  { kind: 'lowShelf', hertz: 160, decibels: -3 },
  { kind: 'bell', hertz: 2000, decibels: -8, sharpness: 0.6 },
  { kind: 'highShelf', hertz: 9000, decibels: -2 },
];
