/** Where a VP8 payload has the number of its picture, and that of the last picture on which later ones depend. */
interface Places {
  picture?: number;
  /** The picture's number has 15 bits instead of 7. */
  isLong: boolean;
  base?: number;
}

function placesIn(payload: Buffer): Places {
  const extensions = (payload[0] ?? 0) & 0x80 ? (payload[1] ?? 0) : 0;
  const picture = extensions & 0x80 ? 2 : undefined;
  const isLong = picture !== undefined && ((payload[picture] ?? 0) & 0x80) > 0;
  const base = extensions & 0x40 ? 2 + (picture ? 1 : 0) + (isLong ? 1 : 0) : undefined;
  const end = Math.max(base ?? 0, picture ? picture + (isLong ? 1 : 0) : 0);
  return end < payload.length ? { picture, isLong, base } : { isLong: false };
}

/**
 * Keeps the numbers that VP8 packets give their pictures continuous when another layer or publisher follows. Decoders
 * discard pictures whose numbers go back.
 */
export class PictureNumbers {
  private picture = 0;
  private base = 0;
  private pictureShift = 0;
  private baseShift = 0;

  /** Called with the first packet of another source. */
  continueWith(payload: Buffer): void {
    const { picture, isLong, base } = placesIn(payload);
    if (picture !== undefined) this.pictureShift = this.picture + 1 - numberAt(payload, picture, isLong);
    if (base !== undefined) this.baseShift = this.base + 1 - payload[base]!;
  }

  /** Returns a copy with continuous numbers, because the payload is also sent to other viewers. */
  renumber(payload: Buffer, isNewest: boolean): Buffer {
    const { picture, isLong, base } = placesIn(payload);
    if (picture === undefined && base === undefined) return payload;
    const copy = Buffer.from(payload);
    if (picture !== undefined) {
      const number = numberAt(payload, picture, isLong) + this.pictureShift;
      if (isNewest) this.picture = number;
      if (isLong) copy.writeUInt16BE((number & 0x7fff) | 0x8000, picture);
      else copy[picture] = number & 0x7f;
    }
    if (base !== undefined) {
      const number = payload[base]! + this.baseShift;
      if (isNewest) this.base = number;
      copy[base] = number & 0xff;
    }
    return copy;
  }
}

function numberAt(payload: Buffer, offset: number, isLong: boolean): number {
  return isLong ? payload.readUInt16BE(offset) & 0x7fff : payload[offset]!;
}
