import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { inflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { checkMovie } from '../testing/check_movie.ts';
import { gifts } from './gift_catalog.ts';

const folder = fileURLToPath(new URL('./art/', import.meta.url));
const fullScreen = new Set(gifts.flatMap(({ id, presentation }) => ('layout' in presentation ? [id] : [])));

test.each(readdirSync(folder).filter((name) => /\.(svga|webp)$/.test(name)))('the app can play %s', (name) => {
  const [id, format] = name.split('.') as [string, string];
  const file = readFileSync(folder + name);
  expect(gifts.map((gift) => gift.id)).toContain(id);
  expect(file.length).toBeLessThanOrEqual(fullScreen.has(id) ? 2_500_000 : 500_000);
  if (format === 'svga') checkMovie(inflateSync(file));
  else checkFilm(file);
});

function checkFilm(file: Buffer): void {
  const chunks = chunksOf(file.subarray(12));
  expect([file.toString('latin1', 0, 4), file.toString('latin1', 8, 12)]).toEqual(['RIFF', 'WEBP']);
  expect(file.readUInt32LE(4)).toBe(file.length - 8);
  expect(chunks.map(({ code }) => code)).toEqual(['VP8X', 'ANIM', ...chunks.slice(2).map(() => 'ANMF')]);
  const [header, animation, ...frames] = chunks.map(({ data }) => data);
  const [width, height] = [header!.readUIntLE(4, 3) + 1, header!.readUIntLE(7, 3) + 1];
  expect(header![0], 'alpha and animation, nothing else').toBe(0x12);
  expect(Math.max(width, height)).toBeLessThanOrEqual(1920);
  expect(width * height).toBeLessThanOrEqual(2_073_600);
  expect([...animation!], 'a clear background, played once').toEqual([0, 0, 0, 0, 1, 0]);
  expect(frames.length).toBeGreaterThan(1);
  expect(frames.length).toBeLessThanOrEqual(450);
  const durations = frames.map((frame) => frame.readUIntLE(12, 3));
  expect(Math.min(...durations)).toBeGreaterThanOrEqual(33);
  expect(durations.reduce((sum, duration) => sum + duration)).toBeLessThanOrEqual(30_000);
  for (const frame of frames) {
    expect(frame.readUIntLE(0, 3) * 2 + frame.readUIntLE(6, 3) + 1).toBeLessThanOrEqual(width);
    expect(frame.readUIntLE(3, 3) * 2 + frame.readUIntLE(9, 3) + 1).toBeLessThanOrEqual(height);
    expect(chunksOf(frame.subarray(16)).map(({ code }) => code)).toSatisfy((codes: string[]) =>
      ['ALPH,VP8 ', 'VP8 ', 'VP8L'].includes(codes.join()),
    );
  }
  expect(frames.some((frame) => /^(ALPH|VP8L)$/.test(frame.toString('latin1', 16, 20)))).toBe(true);
}

function chunksOf(data: Buffer): { code: string; data: Buffer }[] {
  const chunks: { code: string; data: Buffer }[] = [];
  for (let at = 0; at < data.length; ) {
    const size = data.readUInt32LE(at + 4);
    expect(size).toBeGreaterThan(0);
    chunks.push({ code: data.toString('latin1', at, at + 4), data: data.subarray(at + 8, at + 8 + size) });
    at += 8 + size + (size % 2);
    expect(at).toBeLessThanOrEqual(data.length);
  }
  return chunks;
}
