export type MediaKind = 'audio' | 'video';

export const clockRates: Record<MediaKind, number> = { audio: 48_000, video: 90_000 };

/** An RTP packet without the fields that belong to one connection. */
export interface MediaPacket {
  sequence: number;
  timestamp: number;
  marker: boolean;
  payload: Buffer;
}

/** The largest mode of cameras. The app asks for much less. */
const maxPixels = 3840 * 2160;

/** Whether a VP8 payload starts a key frame. */
export function startsKeyFrame(payload: Buffer): boolean {
  return keyFrameIn(payload) !== undefined;
}

/**
 * Whether a VP8 payload starts a picture that is larger than any camera's. A few kilobytes can hold one that takes each
 * viewer's browser gigabytes. Browsers discard key frames whose first packet doesn't contain the size.
 */
export function startsHugePicture(payload: Buffer): boolean {
  const frame = keyFrameIn(payload);
  return frame !== undefined && frame.length >= 10 && sideAt(frame, 6) * sideAt(frame, 8) > maxPixels;
}

const sideAt = (frame: Buffer, offset: number) => frame.readUInt16LE(offset) & 0x3fff;

/** Returns the part of the key frame that a VP8 payload starts. */
function keyFrameIn(payload: Buffer): Buffer | undefined {
  const first = payload[0] ?? 0;
  // Without the reserved bit, which browsers ignore.
  const startsPicture = (first & 0x17) === 0x10;
  if (!startsPicture) return undefined;
  let offset = 1;
  if (first & 0x80) {
    const extensions = payload[offset++] ?? 0;
    if (extensions & 0x80) offset += (payload[offset] ?? 0) & 0x80 ? 2 : 1;
    if (extensions & 0x40) offset += 1;
    if (extensions & 0x30) offset += 1;
  }
  return offset < payload.length && (payload[offset]! & 1) === 0 ? payload.subarray(offset) : undefined;
}

/** The difference between two 16-bit sequence numbers. Negative if `to` is older. */
export function sequenceDistance(from: number, to: number): number {
  return ((to - from + 0x8000) & 0xffff) - 0x8000;
}
