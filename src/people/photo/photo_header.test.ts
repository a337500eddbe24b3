/*
 * Builds tiny photos byte by byte and checks which ones `profileImageDimensions` accepts and with
 * what size. Small helpers write numbers in both byte orders, the next ones wrap data into PNG
 * chunks, JPEG segments or WebP parts, and `png`, `jpeg` and `webp` join these to files. Lengths
 * are computed from the data, so a row breaks just the one thing it names.
 */
import { expect, test } from 'vitest';
import { profileImageDimensions } from './photo_header.ts';

const text = (letters: string) => [...letters].map((letter) => letter.charCodeAt(0));
const u16 = (value: number) => [(value >> 8) & 255, value & 255];
const u32 = (value: number) => [...u16(value >>> 16), ...u16(value)];
/**
 * Drops the highest byte after reversing: 399 becomes 143, 1, 0.
 */
const u24le = (value: number) => u32(value).reverse().slice(0, 3);
const u32le = (value: number) => u32(value).reverse();

/**
 * A big-endian TIFF header, then one directory at offset 8 with a single entry. The value takes
 * two bytes and is padded to four; the last four say that no directory follows.
 */
const exif = (orientation: number, type = 3, tag = 0x0112) => [
  ...[...text('MM'), ...u16(42), ...u32(8)],
  ...[...u16(1), ...u16(tag), ...u16(type), ...u32(1), ...u16(orientation), 0, 0, ...u32(0)],
];

/**
 * The four zeros take the place of the checksum, which the reader skips without comparing it.
 */
const chunk = (type: string, data: number[] = []) => [...u32(data.length), ...text(type), ...data, 0, 0, 0, 0];
const header = (depth = 8, colour = 6) => chunk('IHDR', [...u32(400), ...u32(300), depth, colour, 0, 0, 0]);
const pixels = chunk('IDAT', [1]);
const end = chunk('IEND');
const png = (...chunks: number[][]) => [137, ...text('PNG'), 13, 10, 26, 10, ...chunks.flat()];

/**
 * The length of a JPEG segment includes its own two bytes.
 */
const segment = (marker: number, data: number[]) => [0xff, marker, ...u16(data.length + 2), ...data];
/**
 * Height comes before width, followed by one component of three bytes.
 */
const frame = (width = 400, height = 300) => segment(0xc0, [8, ...u16(height), ...u16(width), 1, 1, 0x11, 0]);
const turned = (...entry: Parameters<typeof exif>) => segment(0xe1, [...text('Exif'), 0, 0, ...exif(...entry)]);
/**
 * The pixel data contains an escaped 0xFF and a restart marker. The search for the end must pass
 * over both.
 */
const scan = [...segment(0xda, [1, 1, 0, 0, 63, 0]), 7, 0xff, 0, 0xff, 0xd3, 7];
const over = [0xff, 0xd9];
const jpeg = (...segments: number[][]) => [0xff, 0xd8, ...segments.flat()];

/**
 * Data of odd length gets a padding byte that the length doesn't count.
 */
const part = (type: string, data: number[]) => [
  ...[...text(type), ...u32le(data.length), ...data],
  ...(data.length % 2 ? [0] : []),
];
/**
 * Stores each side minus one, so 299 means a height of 300.
 */
const canvas = (width: number, flags = 0) => part('VP8X', [flags, 0, 0, 0, ...u24le(width - 1), ...u24le(299)]);
/**
 * Packs both sides, each minus one, into 14 bits each.
 */
const lossless = part('VP8L', [0x2f, ...u32le(399 | (299 << 14))]);
/**
 * The first byte is even, which marks a key frame. The sides are stored as they are, without
 * subtracting one.
 */
const lossy = part('VP8 ', [0, 0, 0, 0x9d, 0x01, 0x2a, ...u16(400).reverse(), ...u16(300).reverse()]);
const webp = (...parts: number[][]) => {
  const content = [...text('WEBP'), ...parts.flat()];
  // The RIFF length counts everything after itself, starting with the letters WEBP.
  return [...text('RIFF'), ...u32le(content.length), ...content];
};

// The size is the one after turning, so orientations 6 and 8 swap the sides while 3 keeps them.
// `undefined` means that the photo must be refused.
test.each<[what: string, bytes: number[], size: string | undefined]>([
  ['a PNG', png(header(), pixels, end), '400x300'],
  ['a PNG in black and white', png(header(1, 0), pixels, end), '400x300'],
  ['a rotated PNG', png(header(), chunk('eXIf', exif(8)), pixels, end), '300x400'],
  ['a PNG with an impossible depth', png(header(16, 3), pixels, end), undefined],
  ['a PNG without pixels', png(header(), chunk('IDAT'), end), undefined],
  ['a truncated PNG', png(header(), pixels), undefined],
  [
    'a PNG with a chunk longer than the file',
    png(header(), [...u32(0xfffffff0), ...text('IDAT'), 0, 0, 0, 0]),
    undefined,
  ],
  ['a PNG with data after its end', [...png(header(), pixels, end), 0], undefined],
  ['an animated PNG', png(header(), chunk('acTL', [0]), pixels, end), undefined],

  ['a JPEG with data after its end', jpeg(frame(), scan, over, [1, 2, 3]), '400x300'],
  ['a JPEG in portrait orientation', jpeg(turned(6), frame(4000, 3000), scan, over), '3000x4000'],
  ['a JPEG with the orientation 0', jpeg(turned(0), frame(), scan, over), '400x300'],
  ['a JPEG upside down', jpeg(turned(3), frame(), scan, over), '400x300'],
  ['a JPEG with other EXIF data', jpeg(turned(9, 4, 0x0110), frame(), scan, over), '400x300'],
  ['a progressive JPEG', jpeg(frame(), scan, segment(0xc4, [0xff, 0xd9]), scan, over), '400x300'],
  ['a JPEG with an unknown orientation', jpeg(turned(9), frame(), scan, over), undefined],
  ['a JPEG with an orientation of the wrong type', jpeg(turned(6, 4), frame(), scan, over), undefined],
  ['a JPEG that is truncated in its pixels', jpeg(frame(), scan), undefined],
  ['a JPEG that is truncated in its header', jpeg(frame()), undefined],
  ['a JPEG with two sizes', jpeg(frame(), frame(), scan, over), undefined],
  ['a JPEG without height', jpeg(frame(400, 0), scan, over), undefined],

  ['a lossy WebP', webp(lossy), '400x300'],
  ['a rotated lossless WebP', webp(canvas(400, 0x08), lossless, part('EXIF', exif(6))), '300x400'],
  ['a truncated WebP', webp(lossy).slice(0, -1), undefined],
  ['a WebP with two sizes', webp(canvas(401), lossless), undefined],
  ['a WebP with two pictures', webp(lossy, lossless), undefined],
  ['an animated WebP', webp(canvas(400, 0x02), lossless), undefined],
  ['the beginning of a WebP', text('RIFF1234WEB'), undefined],
  ['a GIF', text('GIF89a and more bytes'), undefined],
  ['an empty file', [], undefined],
])('%s', (_, bytes, size) => {
  // A function, so that `toThrow` can call it and catch the error.
  const read = () => {
    const { width, height } = profileImageDimensions(Uint8Array.from(bytes));
    return `${width}x${height}`;
  };
  if (size) expect(read()).toBe(size);
  else expect(read).toThrow('Não foi possível abrir esta foto. Escolha outra imagem.');
});
