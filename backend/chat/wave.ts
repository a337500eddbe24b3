export const soundRate = 24_000;
const headerSize = 44;
const bytesPerSecond = soundRate * 2;

/** The header of a WAV file with one channel of 16-bit sound. */
function headerFor(size: number): Buffer {
  const header = Buffer.alloc(headerSize);
  header.write('RIFF', 0);
  header.writeUInt32LE(size + headerSize - 8, 4);
  header.write('WAVEfmt ', 8);
  header.writeUInt32LE(16, 16);
  header.writeUInt16LE(1, 20);
  header.writeUInt16LE(1, 22);
  header.writeUInt32LE(soundRate, 24);
  header.writeUInt32LE(bytesPerSecond, 28);
  header.writeUInt16LE(2, 32);
  header.writeUInt16LE(16, 34);
  header.write('data', 36);
  header.writeUInt32LE(size, 40);
  return header;
}

/** Returns the length in milliseconds, or undefined if the recording is too short, too long or in another format. */
export function waveDuration(file: Buffer, { min, max }: { min: number; max: number }): number | undefined {
  const size = file.length - headerSize;
  if (size < bytesPerSecond * min || size > bytesPerSecond * max || size % 2 === 1) return undefined;
  if (!file.subarray(0, headerSize).equals(headerFor(size))) return undefined;
  return Math.round((size / bytesPerSecond) * 1000);
}

/** Encodes samples between -1 and 1 as a WAV file. */
export function waveOf(samples: Float32Array): Buffer {
  const sound = Buffer.alloc(samples.length * 2);
  for (const [index, sample] of samples.entries()) {
    sound.writeInt16LE(Math.round(Math.max(-1, Math.min(1, sample)) * 32_767), index * 2);
  }
  return Buffer.concat([headerFor(sound.length), sound]);
}
