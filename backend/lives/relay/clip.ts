const fileHeaderSize = 32;
const frameHeaderSize = 12;
const maxPayloadSize = 1180;

interface ClipPicture {
  keyFrame: boolean;
  /** The payloads of the RTP packets for one video frame. */
  payloads: Buffer[];
}

/** A looping clip of VP8 video and Opus sound, already split into packets. */
export interface Clip {
  pictures: ClipPicture[];
  picturesPerSecond: number;
  sounds: Buffer[];
  soundsPerSecond: number;
}

/** Reads video and sound from two IVF files. */
export function readClip(video: Buffer, audio: Buffer): Clip {
  const pictures = frames(video, 'VP80').map((frame) => ({
    keyFrame: (frame[0]! & 1) === 0,
    payloads: packetised(frame),
  }));
  return {
    pictures,
    picturesPerSecond: rate(video),
    sounds: opusPackets(audio),
    soundsPerSecond: rate(audio),
  };
}

/** Returns Opus packets of 20 ms each. */
export function opusPackets(file: Buffer): Buffer[] {
  return frames(file, 'OPUS');
}

function frames(file: Buffer, codec: string): Buffer[] {
  if (file.toString('latin1', 0, 4) !== 'DKIF' || file.toString('latin1', 8, 12) !== codec) {
    throw new Error(`Not an IVF file with ${codec}`);
  }
  const found: Buffer[] = [];
  for (let offset = fileHeaderSize; offset + frameHeaderSize <= file.length; ) {
    const start = offset + frameHeaderSize;
    const end = start + file.readUInt32LE(offset);
    found.push(file.subarray(start, end));
    offset = end;
  }
  return found;
}

function rate(file: Buffer): number {
  return file.readUInt32LE(16) / file.readUInt32LE(20);
}

function packetised(frame: Buffer): Buffer[] {
  const payloads: Buffer[] = [];
  for (let start = 0; start < frame.length; start += maxPayloadSize) {
    const descriptor = Buffer.from([start === 0 ? 0x10 : 0]);
    payloads.push(Buffer.concat([descriptor, frame.subarray(start, start + maxPayloadSize)]));
  }
  return payloads;
}
