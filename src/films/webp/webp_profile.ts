/*
 * Walks through the chunks of a WebP file and compares every field it reads with a narrow set of
 * expected values. The file header and the two leading chunks give the canvas. Each remaining
 * chunk must be a frame, which gets its own Reader and is compared with the canvas, while
 * durations and transparency are gathered across frames. A failed check throws through refuse, so
 * a result is returned only for a file that passed completely.
 */
import { refuse } from '../gifts/gift_refusal.ts';
import { maxWebpSize } from '../gifts/max_file_sizes.ts';

export interface WebpFrames {
  readonly width: number;
  readonly height: number;
  /** The duration of each frame in milliseconds. */
  readonly durations: readonly number[];
}

/**
 * The 12 bytes of the file header, 18 of VP8X and 14 of ANIM add up to 44.
 */
const minFileSize = 44;
/**
 * Both limits apply: at the full width of 1,920 the height may reach 1,080, while a square may
 * have sides of 1,440.
 */
const canvas = { maxSide: 1_920, maxPixels: 1_920 * 1_080 };
const frames = { minCount: 2, maxCount: 450, minDuration: 33, maxTotalDuration: 30_000 };

/** The only accepted flags in the header: alpha and animation. */
const alphaAndAnimation = 0x12;

/**
 * Reads the structure of an animated WebP without decoding pictures. Throws unless it is transparent, plays once, and
 * has a limited size and duration. It is strict, because `WebpFrameDecoder` relies on the structure, and other files
 * must not reach the browser's decoder.
 */
export function inspectWebp(bytes: Uint8Array): WebpFrames {
  // Comes before any read, because a DataView throws its own RangeError beyond the end.
  check(bytes.length >= minFileSize && bytes.length <= maxWebpSize);
  const file = new Reader(bytes);
  // The stored length leaves out the first 8 bytes, so a file of 1,000 bytes must say 992.
  check(file.code(0) === 'RIFF' && file.u32(4) === bytes.length - 8 && file.code(8) === 'WEBP');

  const [header, animation, ...pictures] = file.chunks(12);
  check(header?.code === 'VP8X' && header.size === 10 && animation?.code === 'ANIM' && animation.size === 6);
  check(file.u32(header.at) === alphaAndAnimation);
  // Sizes are stored less one: 19 means 20 pixels.
  const width = file.u24(header.at + 4) + 1;
  const height = file.u24(header.at + 7) + 1;
  check(Math.max(width, height) <= canvas.maxSide && width * height <= canvas.maxPixels);
  const isTransparent = file.u32(animation.at) === 0;
  const playsOnce = file.u16(animation.at + 4) === 1;
  check(isTransparent && playsOnce);

  check(pictures.length >= frames.minCount && pictures.length <= frames.maxCount);
  let together = 0;
  let hasAlpha = false;
  const durations = pictures.map((picture) => {
    check(picture.code === 'ANMF' && picture.size >= 24);
    // The reader sees this frame only, so positions count from its start and an inner chunk can't
    // reach into the next frame.
    const frame = readFrame(new Reader(bytes.subarray(picture.at, picture.at + picture.size)));
    check(frame.right <= width && frame.bottom <= height && frame.duration >= frames.minDuration);
    together += frame.duration;
    hasAlpha ||= frame.hasAlpha;
    return frame.duration;
  });
  check(together <= frames.maxTotalDuration && hasAlpha);
  return { width, height, durations };
}

function readFrame(frame: Reader) {
  const width = frame.u24(6) + 1;
  const height = frame.u24(9) + 1;
  // The two lowest bits hold blending and disposal. A value above 3 would have a reserved bit set.
  const onlyBlendingAndDisposal = frame.u8(15) <= 3;
  check(onlyBlendingAndDisposal);
  const parts = frame.chunks(16);
  const alpha = parts[0]?.code === 'ALPH' ? parts[0] : undefined;
  // Alpha counts only as the first part. Anywhere else it is taken for the image or lands in
  // others, and both are refused.
  const [image, ...others] = alpha ? parts.slice(1) : parts;
  check(image !== undefined && others.length === 0);
  if (alpha) checkAlpha(frame, alpha);
  // A lossless picture carries its own alpha, so VP8L after ALPH matches neither kind and is
  // refused.
  const isLossless = image.code === 'VP8L' && !alpha;
  check(isLossless || image.code === 'VP8 ');
  const size = isLossless ? losslessSize(frame, image) : lossySize(frame, image);
  check(size.width === width && size.height === height);
  return {
    right: frame.u24(0) * 2 + width,
    bottom: frame.u24(3) * 2 + height,
    duration: frame.u24(12),
    hasAlpha: alpha !== undefined || size.hasAlpha,
  };
}

function checkAlpha(frame: Reader, { at, size }: Chunk): void {
  check(size >= 2);
  const kind = frame.u8(at);
  const compression = kind & 3;
  const preprocessing = (kind >> 4) & 3;
  const reserved = kind >> 6;
  check(compression <= 1 && preprocessing <= 1 && reserved === 0);
}

function lossySize(frame: Reader, { at, size }: Chunk) {
  check(size >= 10);
  const isKeyFrame = (frame.u8(at) & 1) === 0;
  // The start code 9d 01 2a, read as a little-endian number.
  check(isKeyFrame && frame.u24(at + 3) === 0x2a019d);
  // The upper two bits of each field are a scaling hint, not part of the size.
  return { width: frame.u16(at + 6) & 0x3fff, height: frame.u16(at + 8) & 0x3fff, hasAlpha: false };
}

function losslessSize(frame: Reader, { at, size }: Chunk) {
  check(size >= 5 && frame.u8(at) === 0x2f);
  // From the lowest bit: 14 bits width less one, 14 bits height less one, 1 bit alpha, 3 bits
  // version. A transparent picture of 20 × 10 gives 0x10024013.
  const bits = frame.u32(at + 1);
  const version = bits >>> 29;
  check(version === 0);
  return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1, hasAlpha: ((bits >>> 28) & 1) === 1 };
}

interface Chunk {
  readonly code: string;
  /** The position of the chunk's content. */
  readonly at: number;
  readonly size: number;
}

class Reader {
  private readonly view: DataView;

  constructor(private readonly bytes: Uint8Array) {
    // A subarray shares the buffer of the whole file. Without the offset, the view of a frame
    // would start at the beginning of the file.
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  }

  u8 = (at: number) => this.view.getUint8(at);
  u16 = (at: number) => this.view.getUint16(at, true);
  u24 = (at: number) => this.u16(at) | (this.u8(at + 2) << 16);
  u32 = (at: number) => this.view.getUint32(at, true);
  code = (at: number) => String.fromCharCode(...this.bytes.subarray(at, at + 4));

  /** Reads all chunks up to the end. Throws if they don't fill the file exactly. */
  chunks(at: number): Chunk[] {
    const found: Chunk[] = [];
    while (at < this.bytes.length) {
      check(at + 8 <= this.bytes.length);
      const chunk = { code: this.code(at), at: at + 8, size: this.u32(at + 4) };
      // Sizes are plain numbers here, so even the largest 32-bit size can't wrap around and pass
      // the check below.
      at = chunk.at + chunk.size;
      const isPadded = chunk.size % 2 === 1;
      check(chunk.size > 0 && at + (isPadded ? 1 : 0) <= this.bytes.length);
      // Content of odd length is followed by a zero byte that its size doesn't count. With 5 bytes
      // at position 20, the padding is at 25 and the next chunk at 26.
      if (isPadded) check(this.u8(at++) === 0);
      found.push(chunk);
    }
    return found;
  }
}

function check(isAsExpected: boolean): asserts isAsExpected {
  if (!isAsExpected) refuse('unreadable');
}
