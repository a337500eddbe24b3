export type MediaKind = 'audio' | 'video';

export const clockRates: Record<MediaKind, number> = { audio: 48_000, video: 90_000 };

/** An RTP packet without the fields that belong to one connection. */
export interface MediaPacket {
  sequence: number;
  timestamp: number;
  marker: boolean;
  payload: Buffer;
}

/** Whether a VP8 payload starts a key frame. */
export function startsKeyFrame(payload: Buffer): boolean {
  const first = payload[0] ?? 0;
  const startsPicture = (first & 0x1f) === 0x10;
  if (!startsPicture) return false;
  let offset = 1;
  if (first & 0x80) {
    const extensions = payload[offset++] ?? 0;
    if (extensions & 0x80) offset += (payload[offset] ?? 0) & 0x80 ? 2 : 1;
    if (extensions & 0x40) offset += 1;
    if (extensions & 0x30) offset += 1;
  }
  return offset < payload.length && (payload[offset]! & 1) === 0;
}

/** The difference between two 16-bit sequence numbers. Negative if `to` is older. */
export function sequenceDistance(from: number, to: number): number {
  return ((to - from + 0x8000) & 0xffff) - 0x8000;
}
