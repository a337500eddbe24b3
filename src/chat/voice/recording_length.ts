/** Voice notes have one channel and 16 bits per sample. */
export const sampleRate = 24_000;
export const bytesPerSecond = 2 * sampleRate;

/** In bytes: half a second and two minutes. The back-end refuses longer recordings. */
export const minRecordingSize = bytesPerSecond / 2;
export const maxRecordingSize = 120 * bytesPerSecond;
