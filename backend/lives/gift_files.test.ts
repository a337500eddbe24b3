/*
 * Checks the SVGA and WebP files in the gifts folder against limits on size, dimensions, frames
 * and duration. A file's name must be the id of a gift in the catalog, and its extension decides
 * the check: WebP files are split into chunks, while SVGA files are inflated and read as
 * protocol-buffer messages. Both parsers contain expectations too, so a chunk or field that
 * reaches beyond the end of its data fails the test.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { inflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { gifts } from './gift_catalog.ts';

const folder = fileURLToPath(new URL('./gifts/', import.meta.url));
const fullScreen = new Set(gifts.flatMap(({ id, presentation }) => ('layout' in presentation ? [id] : [])));

test.each(readdirSync(folder).filter((name) => /\.(svga|webp)$/.test(name)))(
  '%s is a file that the app plays',
  (name) => {
    const [id, format] = name.split('.') as [string, string];
    const file = readFileSync(folder + name);
    expect(gifts.map((gift) => gift.id)).toContain(id);
    expect(file.length).toBeLessThanOrEqual(fullScreen.has(id) ? 2_500_000 : 500_000);
    if (format === 'svga') checkMovie(inflateSync(file));
    else checkFilm(file);
  },
);

function checkFilm(file: Buffer): void {
  // The chunks follow the 12 bytes of the RIFF header, whose size field doesn't count its own
  // first 8 bytes.
  const chunks = chunksOf(file.subarray(12));
  expect([file.toString('latin1', 0, 4), file.toString('latin1', 8, 12)]).toEqual(['RIFF', 'WEBP']);
  expect(file.readUInt32LE(4)).toBe(file.length - 8);
  expect(chunks.map(({ code }) => code)).toEqual(['VP8X', 'ANIM', ...chunks.slice(2).map(() => 'ANMF')]);
  const [header, animation, ...frames] = chunks.map(({ data }) => data);
  // The format stores width and height minus one, in three bytes each.
  const [width, height] = [header!.readUIntLE(4, 3) + 1, header!.readUIntLE(7, 3) + 1];
  expect(header![0], 'alpha and animation, nothing else').toBe(0x12);
  expect(Math.max(width, height)).toBeLessThanOrEqual(1920);
  expect(width * height).toBeLessThanOrEqual(2_073_600);
  // Four bytes of background color, then the loop count in little-endian order: 1, 0 means one
  // pass.
  expect([...animation!], 'a clear background, played once').toEqual([0, 0, 0, 0, 1, 0]);
  expect(frames.length).toBeGreaterThan(1);
  expect(frames.length).toBeLessThanOrEqual(450);
  const durations = frames.map((frame) => frame.readUIntLE(12, 3));
  expect(Math.min(...durations)).toBeGreaterThanOrEqual(33);
  expect(durations.reduce((sum, duration) => sum + duration)).toBeLessThanOrEqual(30_000);
  for (const frame of frames) {
    // Offsets are stored halved and sizes minus one: a stored offset of 10 and width of 99 end at
    // 20 + 100 = 120.
    expect(frame.readUIntLE(0, 3) * 2 + frame.readUIntLE(6, 3) + 1).toBeLessThanOrEqual(width);
    expect(frame.readUIntLE(3, 3) * 2 + frame.readUIntLE(9, 3) + 1).toBeLessThanOrEqual(height);
    expect(chunksOf(frame.subarray(16)).map(({ code }) => code)).toSatisfy((codes: string[]) =>
      ['ALPH,VP8 ', 'VP8 ', 'VP8L'].includes(codes.join()),
    );
  }
  // Transparency comes from an ALPH or VP8L chunk, so at least one frame must begin with one.
  expect(frames.some((frame) => /^(ALPH|VP8L)$/.test(frame.toString('latin1', 16, 20)))).toBe(true);
}

function chunksOf(data: Buffer): { code: string; data: Buffer }[] {
  const chunks: { code: string; data: Buffer }[] = [];
  for (let at = 0; at < data.length; ) {
    const size = data.readUInt32LE(at + 4);
    expect(size).toBeGreaterThan(0);
    chunks.push({ code: data.toString('latin1', at, at + 4), data: data.subarray(at + 8, at + 8 + size) });
    // A chunk of odd size is followed by a padding byte: size 5 takes 8 + 5 + 1 = 14 bytes.
    at += 8 + size + (size % 2);
    expect(at).toBeLessThanOrEqual(data.length);
  }
  return chunks;
}

function checkMovie(content: Buffer): void {
  expect(content.length).toBeLessThanOrEqual(50_331_648);
  const movie = new Fields(content);
  const params = new Fields(movie.all(2)[0]!);
  const [width, height] = [params.float(1), params.float(2)];
  const [rate, length] = [params.integer(3), params.integer(4)];
  expect(movie.all(1).map(String)).toEqual(['2.0']);
  expect(width > 0 && width <= 720 && height > 0 && height <= 1280, `${width} × ${height}`).toBe(true);
  // Both limits matter: 450 frames last 15 seconds at a rate of 30, but at a rate of 10 they would
  // last 45 and be refused.
  expect(rate >= 1 && rate <= 30 && length >= 1 && length <= 450 && length / rate <= 30, `${length} / ${rate}`).toBe(
    true,
  );

  const pictures = movie.all(3).map((entry) => new Fields(entry));
  expect(pictures.length).toBeLessThanOrEqual(361);
  const areas = pictures.map((picture) => {
    const png = picture.all(2)[0]!;
    // Makes sure that IHDR is the first chunk, because the size is read from fixed places in it.
    expect(png.toString('latin1', 1, 16)).toBe('PNG\r\n\x1a\n\0\0\0\rIHDR');
    const [wide, tall] = [png.readUInt32BE(16), png.readUInt32BE(20)];
    expect(Math.max(wide, tall)).toBeLessThanOrEqual(2048);
    // Counts four bytes for each pixel, however small the compressed file is: 1024 × 1024 takes 4
    // MiB of the 64 MiB for all pictures.
    return wide * tall * 4;
  });
  // Without an initial value, `reduce` throws for an empty list, so a movie without pictures
  // fails.
  expect(areas.reduce((sum, area) => sum + area)).toBeLessThanOrEqual(67_108_864);

  const sprites = movie.all(4).map((entry) => new Fields(entry));
  const names = new Set(pictures.map((picture) => `${picture.all(1)[0]}`));
  const keys = sprites.map((sprite) => `${sprite.all(1)[0]}`);
  expect(sprites.length).toBeLessThanOrEqual(360);
  expect(sprites.reduce((sum, sprite) => sum + sprite.all(2).length, 0)).toBeLessThanOrEqual(129_600);
  for (const [i, sprite] of sprites.entries()) {
    expect(sprite.all(2)).toHaveLength(length);
    for (const frame of sprite.all(2)) expect(new Fields(frame).all(5).length).toBeLessThanOrEqual(256);
    // Sprites with a `.vector` key need no picture. Others must name one, after `.matte` is
    // removed.
    if (!keys[i]!.endsWith('.vector')) expect(names).toContain(keys[i]!.replace('.matte', ''));
    // A matte must be the key of a sprite earlier in the list.
    for (const matte of sprite.all(3)) expect(keys.slice(0, i)).toContain(`${matte}`);
  }
}

/** The fields of a protocol-buffer message, by their numbers. */
class Fields {
  private readonly fields: { field: number; value: Buffer | number }[] = [];

  constructor(message: Buffer) {
    let at = 0;
    // Reads seven bits from each byte, lowest first, until a byte is below 128: 172, 2 gives 44 +
    // 2 * 128 = 300. Multiplication avoids the 32-bit limit of bitwise operators.
    const variable = () => {
      let [value, factor] = [0, 1];
      for (; message[at]! > 127; factor *= 128) value += (message[at++]! & 127) * factor;
      return value + message[at++]! * factor;
    };
    const bytes = (length: number) => {
      at += length;
      expect(at).toBeLessThanOrEqual(message.length);
      return message.subarray(at - length, at);
    };
    while (at < message.length) {
      const key = variable();
      // The key's lowest three bits are the type: 0 is a number, 5 is four bytes, and 2 is bytes
      // after their length. Key 21 is field 2 with type 5.
      const value = key % 8 === 0 ? variable() : bytes(key % 8 === 5 ? 4 : variable());
      this.fields.push({ field: Math.floor(key / 8), value });
    }
  }

  /**
   * Keeps the order of the message. The cast isn't checked, so use it only for fields that hold
   * bytes.
   */
  all(field: number): Buffer[] {
    return this.fields.flatMap((one) => (one.field === field ? [one.value as Buffer] : []));
  }

  float(field: number): number {
    return this.all(field)[0]!.readFloatLE();
  }

  integer(field: number): number {
    return this.fields.find((one) => one.field === field)!.value as number;
  }
}
