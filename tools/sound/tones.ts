import type { Band } from './equaliser.ts';

/** Less mud and less edge: phones have enough of both. */
export const clearTone: readonly Band[] = [
  { kind: 'highpass', hertz: 45 },
  { kind: 'bell', hertz: 280, decibels: -1.5, sharpness: 1 },
  { kind: 'bell', hertz: 3600, decibels: -2, sharpness: 0.8 },
  { kind: 'highShelf', hertz: 8000, decibels: 2 },
];

/** People talk over music: what makes words clear, 1 to 4 kHz, belongs to them. */
export const roomForVoices: readonly Band[] = [
  { kind: 'highpass', hertz: 45 },
  { kind: 'lowShelf', hertz: 160, decibels: -3 },
  { kind: 'bell', hertz: 2000, decibels: -8, sharpness: 0.6 },
  { kind: 'highShelf', hertz: 9000, decibels: -2 },
];
