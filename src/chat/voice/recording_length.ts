import { voiceNoteSeconds } from '../../../contract/request_limits.ts';
/** Voice notes have one channel and 16 bits per sample. */
export const sampleRate = 24_000;
export const bytesPerSecond = 2 * sampleRate;

/** In bytes. */
export const minRecordingSize = voiceNoteSeconds.min * bytesPerSecond;
export const maxRecordingSize = voiceNoteSeconds.max * bytesPerSecond;
