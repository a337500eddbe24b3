import { ffmpeg } from '../ffmpeg.ts';
import type { Loudness } from './loudness.ts';
import { type Stereo, sampleRate, toDecibels } from './stereo.ts';

const raw = ['-f', 'f32le', '-ar', `${sampleRate}`, '-ac', '2'];

interface Measured extends Loudness {
  /** The loudness range in LU. */
  range: number;
  /** The true peak in dBTP, including peaks between samples. */
  peak: number;
}

export async function decoded(file: string): Promise<Stereo> {
  return fromRaw(await ffmpeg(['-i', file, ...raw, '-']));
}

export async function writeMp3(sound: Stereo, file: string, kilobits: number): Promise<void> {
  const quality = ['-c:a', 'libmp3lame', '-b:a', `${kilobits}k`, '-compression_level', '0'];
  // Omits metadata that changes from run to run.
  const plain = ['-map_metadata', '-1', '-id3v2_version', '0', '-fflags', '+bitexact', '-flags', '+bitexact'];
  await ffmpeg([...raw, '-i', '-', ...quality, ...plain, file], toRaw(sound));
}

/** Measures a sound with ffmpeg, to verify `loudness.ts`. */
export async function measured(sound: Stereo): Promise<Measured> {
  // Adds silence, because sounds below 400 ms would have no loudness.
  const measure = 'adelay=400:all=1,apad=pad_dur=0.4,ebur128=peak=true:metadata=1,ametadata=print:file=-';
  const log = (await ffmpeg([...raw, '-i', '-', '-af', measure, '-f', 'null', '/dev/null'], toRaw(sound))).toString();
  const values = (key: string) => [...log.matchAll(new RegExp(`r128\\.${key}=(\\S+)`, 'g'))].map((hit) => +hit[1]!);
  return {
    whole: values('I').at(-1)!,
    // The first values are infinite, because they are silence.
    loudest: Math.max(...values('M').filter(Number.isFinite)),
    range: values('LRA').at(-1)!,
    peak: toDecibels(values('true_peak').at(-1)!),
  };
}

export function fromRaw(bytes: Buffer): Stereo {
  const length = Math.floor(bytes.length / 8);
  const mixed = new Float32Array(bytes.buffer.slice(bytes.byteOffset, bytes.byteOffset + length * 8));
  const [left, right] = [new Float32Array(length), new Float32Array(length)];
  for (let place = 0; place < length; place++) {
    left[place] = mixed[2 * place]!;
    right[place] = mixed[2 * place + 1]!;
  }
  return [left, right];
}

function toRaw([left, right]: Stereo): Buffer {
  const mixed = new Float32Array(left.length * 2);
  for (let place = 0; place < left.length; place++) {
    mixed[2 * place] = left[place]!;
    mixed[2 * place + 1] = right[place]!;
  }
  return Buffer.from(mixed.buffer);
}
