/** How voice notes are recorded: 16 bits a sample, one channel. */
export const sampleRate = 24_000;
export const bytesPerSecond = 2 * sampleRate;

/** Half a second to two minutes. The back-end refuses longer ones. */
export const shortestRecording = bytesPerSecond / 2;
export const longestRecording = 120 * bytesPerSecond;
