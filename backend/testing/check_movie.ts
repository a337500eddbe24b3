/*
 * Reads the bytes of an SVGA movie directly and asserts its size, timing, pictures and sprites.
 * `Fields` splits one message into numbered values but leaves nested messages as bytes, which
 * `checkMovie` wraps in `Fields` again, level by level. The parameters are read first, because
 * each sprite's frames are counted against their length. The first limit that is exceeded throws
 * and ends the check.
 */
import { expect } from 'vitest';

/** Checks an SVGA file against the limits of the app's player. */
export function checkMovie(content: Buffer): void {
  expect(content.length).toBeLessThanOrEqual(50_331_648);
  const movie = new Fields(content);
  const params = new Fields(movie.all(2)[0]!);
  const [width, height] = [params.float(1), params.float(2)];
  const [rate, length] = [params.integer(3), params.integer(4)];
  expect(movie.all(1).map(String)).toEqual(['2.0']);
  expect(width > 0 && width <= 720 && height > 0 && height <= 1280, `${width} × ${height}`).toBe(true);
  // 450 frames need a rate of at least 15, since 450 / 15 is exactly 30 seconds.
  expect(rate >= 1 && rate <= 30 && length >= 1 && length <= 450 && length / rate <= 30, `${length} / ${rate}`).toBe(
    true,
  );

  const pictures = movie.all(3).map((entry) => new Fields(entry));
  expect(pictures.length).toBeLessThanOrEqual(361);
  const areas = pictures.map((picture) => {
    const png = picture.all(2)[0]!;
    // A match also proves that width and height are at bytes 16 and 20, where the next line reads
    // them.
    expect(png.toString('latin1', 1, 16)).toBe('PNG\r\n\x1a\n\0\0\0\rIHDR');
    const [wide, tall] = [png.readUInt32BE(16), png.readUInt32BE(20)];
    expect(Math.max(wide, tall)).toBeLessThanOrEqual(2048);
    return wide * tall * 4;
  });
  // A picture of 2048 × 2048 takes 16,777,216 bytes, so four of them reach the limit exactly.
  // `reduce` has no initial value, so a movie without pictures throws here.
  expect(areas.reduce((sum, area) => sum + area)).toBeLessThanOrEqual(67_108_864);

  const sprites = movie.all(4).map((entry) => new Fields(entry));
  const names = new Set(pictures.map((picture) => `${picture.all(1)[0]}`));
  const keys = sprites.map((sprite) => `${sprite.all(1)[0]}`);
  expect(sprites.length).toBeLessThanOrEqual(360);
  expect(sprites.reduce((sum, sprite) => sum + sprite.all(2).length, 0)).toBeLessThanOrEqual(129_600);
  for (const [i, sprite] of sprites.entries()) {
    expect(sprite.all(2)).toHaveLength(length);
    for (const frame of sprite.all(2)) expect(new Fields(frame).all(5).length).toBeLessThanOrEqual(256);
    if (!keys[i]!.endsWith('.vector')) expect(names).toContain(keys[i]!.replace('.matte', ''));
    // A matte must come before the sprites that use it, so the first sprite can't have one.
    for (const matte of sprite.all(3)) expect(keys.slice(0, i)).toContain(`${matte}`);
  }
}

/** The fields of a protocol buffer message, by number. */
class Fields {
  private readonly fields: { field: number; value: Buffer | number }[] = [];

  constructor(message: Buffer) {
    let at = 0;
    const variable = () => {
      let [value, factor] = [0, 1];
      // Multiplies because bit shifts would cut the value to 32 bits. The bytes 172 and 2 give 44
      // + 2 × 128 = 300.
      for (; message[at]! > 127; factor *= 128) value += (message[at++]! & 127) * factor;
      return value + message[at++]! * factor;
    };
    const bytes = (length: number) => {
      at += length;
      // `subarray` would silently return fewer bytes at the end of a truncated message.
      expect(at).toBeLessThanOrEqual(message.length);
      return message.subarray(at - length, at);
    };
    while (at < message.length) {
      const key = variable();
      // The lowest three bits of the key are the value's type: 21 is field 2 with type 5, so four
      // bytes follow.
      const value = key % 8 === 0 ? variable() : bytes(key % 8 === 5 ? 4 : variable());
      this.fields.push({ field: Math.floor(key / 8), value });
    }
  }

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
