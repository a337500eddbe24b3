/*
 * Recognises JPEG, PNG and WebP by their content and reads size and orientation from the headers.
 * `profileImageDimensions` chooses a reader, which walks through the file's chunks or segments,
 * takes the orientation from `exifOrientation` and passes the stored size to `upright`. Most reads
 * go through `PhotoBytes` and the checks through `demand`, so a broken length, a missing part or a
 * read beyond the end leads to the same refusal.
 */
import { ApiFailure } from '../../data/api_failure.ts';

export interface ProfileImageDimensions {
  /** The size after applying the orientation. */
  width: number;
  height: number;
  /** The EXIF orientation, from 1 (upright) to 8. */
  orientation: number;
}

/**
 * The size as stored in the file, before the orientation is applied.
 */
interface Size {
  width: number;
  height: number;
}

/** The error for a photo that can't be used, with a message for the user. */
export function photoRefusal(source: string): ApiFailure {
  return new ApiFailure(source, 'photo', 0);
}

/**
 * The assertion also narrows types, so after `demand(size !== undefined)` the size can be used
 * directly.
 */
function demand(isSound: boolean): asserts isSound {
  if (!isSound) throw photoRefusal('Não foi possível abrir esta foto. Escolha outra imagem.');
}

const pngMark = [137, 80, 78, 71, 13, 10, 26, 10];
/**
 * The third byte already belongs to the next marker, which is why `readJpeg` starts at 2.
 */
const jpegMark = [0xff, 0xd8, 0xff];
const exifMark = [0x45, 0x78, 0x69, 0x66, 0, 0];

export type PhotoType = 'image/jpeg' | 'image/png' | 'image/webp';

/** Checks the first bytes, because file names and types are often wrong. */
export function profileImageMime(bytes: Uint8Array): PhotoType | undefined {
  // A file shorter than a signature gives `undefined` instead of an error, as `matches` and `text`
  // don't throw at the end.
  const photo = new PhotoBytes(bytes);
  if (photo.matches(0, jpegMark)) return 'image/jpeg';
  if (photo.matches(0, pngMark)) return 'image/png';
  return photo.text(0, 4) === 'RIFF' && photo.text(8, 4) === 'WEBP' ? 'image/webp' : undefined;
}

/**
 * Reads the size of a JPEG, PNG or WebP photo from its headers and checks that the file is complete, without decoding
 * pixels. Rejects all other files, including animations.
 */
export function profileImageDimensions(bytes: Uint8Array): ProfileImageDimensions {
  const photo = new PhotoBytes(bytes);
  const type = profileImageMime(bytes);
  if (type === 'image/png') return readPng(photo);
  if (type === 'image/jpeg') return readJpeg(photo);
  demand(type === 'image/webp');
  return readWebp(photo);
}

/** Reads numbers from the file. Rejects the photo when reading beyond its end. */
class PhotoBytes {
  private readonly view: DataView;

  constructor(readonly bytes: Uint8Array) {
    // The array may be a section of a larger buffer, so the view needs its offset and length.
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  get length(): number {
    return this.bytes.length;
  }

  u8(at: number): number {
    demand(at < this.length);
    return this.bytes[at]!;
  }

  u16(at: number, littleEndian = false): number {
    demand(at + 2 <= this.length);
    return this.view.getUint16(at, littleEndian);
  }

  u32(at: number, littleEndian = false): number {
    demand(at + 4 <= this.length);
    return this.view.getUint32(at, littleEndian);
  }

  matches(at: number, expected: readonly number[]): boolean {
    // Bytes beyond the end are `undefined` and equal no number, so the result is false there.
    return expected.every((byte, index) => this.bytes[at + index] === byte);
  }

  text(at: number, length: number): string {
    // Returns a shorter string at the end of the file, which then fails the comparison with a full
    // name.
    return String.fromCharCode(...this.bytes.subarray(at, at + length));
  }
}

function upright({ width, height }: Size, orientation: number): ProfileImageDimensions {
  demand(width >= 1 && height >= 1);
  // Orientations 5 to 8 include a quarter turn, so 4000 × 3000 with orientation 6 becomes 3000 ×
  // 4000.
  return orientation < 5 ? { width, height, orientation } : { width: height, height: width, orientation };
}

function readPng(photo: PhotoBytes): ProfileImageDimensions {
  let size: Size | undefined;
  let orientation = 1;
  let hasPixels = false;
  for (let at = 8; ; ) {
    const length = photo.u32(at);
    const type = photo.text(at + 4, 4);
    const data = at + 8;
    // The 4 is for the checksum after the data. Each chunk takes at least 12 bytes, so the loop
    // moves on and must end.
    const next = data + length + 4;
    // Requires IHDR as the first chunk and nowhere else. The sum can't wrap around, since numbers
    // here aren't limited to 32 bits.
    demand(next <= photo.length && (type === 'IHDR') === (at === 8));
    if (type === 'IHDR') size = pngSize(photo, data, length);
    // Empty IDAT chunks are allowed, but at least one must have data.
    if (type === 'IDAT') hasPixels ||= length > 0;
    if (type === 'eXIf') orientation = exifOrientation(photo, data, data + length);
    // This chunk marks an animated PNG.
    demand(type !== 'acTL');
    if (type === 'IEND') {
      // The file must end exactly with IEND, so both truncated files and added data are refused.
      demand(length === 0 && next === photo.length && hasPixels && size !== undefined);
      return upright(size, orientation);
    }
    at = next;
  }
}

/**
 * The bit depths that PNG allows for each colour type. Type 3, a palette, has no 16.
 */
const pngBitDepths: Record<number, readonly number[]> = {
  0: [1, 2, 4, 8, 16],
  2: [8, 16],
  3: [1, 2, 4, 8],
  4: [8, 16],
  6: [8, 16],
};

function pngSize(photo: PhotoBytes, data: number, length: number): Size {
  demand(length === 13);
  const width = photo.u32(data);
  const height = photo.u32(data + 4);
  demand(width <= 0x7fffffff && height <= 0x7fffffff);
  // An unknown colour type finds no list, and the comparison with `true` refuses it as well.
  demand(pngBitDepths[photo.u8(data + 9)]?.includes(photo.u8(data + 8)) === true);
  // Compression and filter method must be 0. The last byte is 0, or 1 for an interlaced photo.
  demand(photo.u8(data + 10) === 0 && photo.u8(data + 11) === 0 && photo.u8(data + 12) <= 1);
  return { width, height };
}

/**
 * Restart markers stand alone, without a length after them.
 */
const isRestart = (marker: number) => marker >= 0xd0 && marker <= 0xd7;
/** The markers C0 to CF begin a frame, except for the tables C4 and CC and the reserved C8. */
const opensFrame = (marker: number) => marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker);

function readJpeg(photo: PhotoBytes): ProfileImageDimensions {
  let size: Size | undefined;
  let orientation = 1;
  for (let at = 2; ; ) {
    demand(photo.u8(at) === 0xff);
    // A marker may be preceded by any number of 0xFF bytes as filling.
    while (photo.u8(at) === 0xff) at++;
    const marker = photo.u8(at++);
    if (marker === 0x01) continue;
    // These markers have no length field, so the next two bytes would be misread as one. None of
    // them belongs before the first scan.
    demand(marker !== 0x00 && !isRestart(marker) && marker !== 0xd8 && marker !== 0xd9);
    const length = photo.u16(at);
    const data = at + 2;
    // The length counts its own two bytes but not the marker, so it is added to `at` and not to
    // `data`.
    const next = at + length;
    demand(length >= 2 && next <= photo.length);
    if (opensFrame(marker)) {
      // A second frame would leave open which size is the right one.
      demand(size === undefined);
      size = jpegSize(photo, data, length);
    } else if (marker === 0xe1 && photo.matches(data, exifMark)) {
      orientation = exifOrientation(photo, data, next);
    } else if (marker === 0xda) {
      // The first scan ends the headers, so the size must be known by now. Later segments aren't
      // searched for an orientation.
      demand(size !== undefined && length >= 6);
      const components = photo.u8(data);
      // A scan header has two bytes per component: with three components the length is 12.
      demand(components >= 1 && length === 6 + 2 * components && jpegHasEnd(photo.bytes, next));
      return upright(size, orientation);
    }
    at = next;
  }
}

function jpegSize(photo: PhotoBytes, data: number, length: number): Size {
  demand(length > 10);
  const components = photo.u8(data + 5);
  // Three bytes describe each component, so a colour photo with three has a length of 17.
  demand(components >= 1 && components <= 4 && length === 8 + 3 * components);
  demand([8, 12, 16].includes(photo.u8(data)));
  // JPEG stores the height first. A height of 0 passes here and is refused by `upright`.
  return { width: photo.u16(data + 3), height: photo.u16(data + 1) };
}

/**
 * Skips the pixel data (and further scans of a progressive photo) to find the end marker, which truncated files lack.
 */
function jpegHasEnd(bytes: Uint8Array, start: number): boolean {
  for (let at = start; ; ) {
    at = bytes.indexOf(0xff, at);
    if (at < 0) return false;
    while (bytes[at] === 0xff) at++;
    const marker = bytes[at++];
    if (marker === 0xd9) return true;
    // The file ended after 0xFF, or another image starts before this one is finished.
    if (marker === undefined || marker === 0xd8) return false;
    // A zero after 0xFF means that the 0xFF was pixel data. Like restart markers, it has no length
    // to skip.
    if (marker <= 0x01 || isRestart(marker)) continue;
    if (at + 2 > bytes.length) return false;
    const length = bytes[at]! * 256 + bytes[at + 1]!;
    if (length < 2 || at + length > bytes.length) return false;
    // Skips the whole segment, so that the bytes FF D9 inside a table don't count as the end.
    at += length;
  }
}

function readWebp(photo: PhotoBytes): ProfileImageDimensions {
  // The RIFF length leaves out the first 8 bytes of the file.
  demand(photo.u32(4, true) + 8 === photo.length);
  let canvas: Size | undefined;
  let size: Size | undefined;
  let orientation = 1;
  let at = 12;
  while (at + 8 <= photo.length) {
    const type = photo.text(at, 4);
    const length = photo.u32(at + 4, true);
    const data = at + 8;
    // Parts start at even positions: data of 5 bytes is followed by one byte of padding.
    const next = data + length + (length % 2);
    demand(next <= photo.length);
    if (type === 'VP8X') {
      // The canvas part is optional but must come first, at byte 12.
      demand(at === 12);
      canvas = webpCanvas(photo, data, length);
    } else if (type === 'VP8 ' || type === 'VP8L') {
      demand(size === undefined);
      size = type === 'VP8L' ? losslessSize(photo, data, length) : lossySize(photo, data, length);
    } else if (type === 'EXIF') {
      orientation = exifOrientation(photo, data, data + length);
    }
    demand(type !== 'ANIM' && type !== 'ANMF');
    at = next;
  }
  // The loop stops when fewer than 8 bytes are left. Any rest means that the file is damaged.
  demand(at === photo.length && size !== undefined);
  // A still photo fills its canvas, so both sizes must agree.
  demand(!canvas || (canvas.width === size.width && canvas.height === size.height));
  return upright(size, orientation);
}

function webpCanvas(photo: PhotoBytes, data: number, length: number): Size {
  // 0x02 marks an animation, the other bits are reserved. The flags for alpha, colour profile,
  // EXIF and XMP are left out and may be set.
  const reservedOrAnimated = 0x01 | 0x02 | 0x40 | 0x80;
  demand(length === 10 && (photo.u8(data) & reservedOrAnimated) === 0 && photo.matches(data + 1, [0, 0, 0]));
  // Three bytes, lowest first, that hold the side minus one.
  const u24 = (at: number) => photo.u16(at, true) + photo.u8(at + 2) * 0x10000;
  return { width: 1 + u24(data + 4), height: 1 + u24(data + 7) };
}

function lossySize(photo: PhotoBytes, data: number, length: number): Size {
  // The lowest bit is 0 for a key frame, which is the only kind that contains the size.
  const isKeyFrame = length >= 10 && (photo.u8(data) & 1) === 0;
  demand(isKeyFrame && photo.matches(data + 3, [0x9d, 0x01, 0x2a]));
  // The lower 14 bits are the side. The upper two hold a scaling hint and are cut off.
  return { width: photo.u16(data + 6, true) & 0x3fff, height: photo.u16(data + 8, true) & 0x3fff };
}

function losslessSize(photo: PhotoBytes, data: number, length: number): Size {
  // The top three bits of the fifth byte are the version, which must be 0.
  demand(length >= 5 && photo.u8(data) === 0x2f && photo.u8(data + 4) >> 5 === 0);
  const packed = photo.u32(data + 1, true);
  // Each side takes 14 bits and is stored minus one: 399 in the lowest bits means a width of 400.
  return { width: 1 + (packed & 0x3fff), height: 1 + ((packed >> 14) & 0x3fff) };
}

function exifOrientation(photo: PhotoBytes, from: number, end: number): number {
  // JPEG puts the mark before the TIFF header, while PNG and WebP usually leave it out.
  const start = photo.matches(from, exifMark) ? from + 6 : from;
  demand(start + 8 <= end);
  const byteOrder = photo.text(start, 2);
  demand(byteOrder === 'II' || byteOrder === 'MM');
  const littleEndian = byteOrder === 'II';
  demand(photo.u16(start + 2, littleEndian) === 42);
  const offset = photo.u32(start + 4, littleEndian);
  // Offsets count from the TIFF header, not from the start of the file.
  const directory = start + offset;
  demand(offset >= 8 && directory + 2 <= end);
  const count = photo.u16(directory, littleEndian);
  const entries = directory + 2;
  // Each entry takes 12 bytes, and 4 more for the next directory's offset follow. Checking against
  // `end` keeps the loop inside the EXIF data.
  demand(entries + 12 * count + 4 <= end);
  for (let entry = entries; entry < entries + 12 * count; entry += 12) {
    if (photo.u16(entry, littleEndian) !== 0x0112) continue;
    const value = photo.u16(entry + 8, littleEndian);
    // The orientation must be a single 16-bit number. Another type would place the value
    // differently in big-endian data.
    demand(photo.u16(entry + 2, littleEndian) === 3 && photo.u32(entry + 4, littleEndian) === 1);
    demand(value <= 8);
    // Some cameras write 0, which means upright.
    return value || 1;
  }
  // EXIF data without an orientation entry means an upright photo.
  return 1;
}
