import { bytesPerSecond, maxRecordingSize, sampleRate } from './recording_length.ts';

export const waveHeaderSize = 44;

/** Wraps recorded samples into a WAV file. */
export function chatWaveBytes(samples: Uint8Array): Uint8Array<ArrayBuffer> {
  if (samples.length === 0 || samples.length % 2 === 1 || samples.length > maxRecordingSize) {
    throw new RangeError('Invalid bounded PCM16 buffer');
  }
  const file = new Uint8Array(waveHeaderSize + samples.length);
  const view = new DataView(file.buffer);
  const write = (at: number, text: string) => file.set(new TextEncoder().encode(text), at);
  write(0, 'RIFF');
  view.setUint32(4, samples.length + 36, true);
  write(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, sampleRate, true);
  view.setUint32(28, bytesPerSecond, true);
  view.setUint16(32, 2, true);
  view.setUint16(34, 16, true);
  write(36, 'data');
  view.setUint32(40, samples.length, true);
  file.set(samples, waveHeaderSize);
  return file;
}
