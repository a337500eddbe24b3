import { readFileSync } from 'node:fs';
import { inflateSync } from 'node:zlib';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { checkMovie } from '../testing/check_movie.ts';
import { frames } from './frame_catalog.ts';

const file = (url: string) => new URL(`./art/${url.split('/').at(-1)!.replace('.png', '.webp')}`, import.meta.url);

test.each(frames)('the middle of the frame $id is transparent', async ({ imageUrl }) => {
  const { data, info } = await sharp(readFileSync(file(imageUrl)))
    .ensureAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  const { width, height } = info;
  expect(width).toBe(height);
  let [covered, drawn] = [0, 0];
  for (let i = 0; i < width * height; i++) {
    if (data[i * 4 + 3]! < 16) continue;
    const away = Math.hypot((i % width) + 0.5 - width / 2, Math.floor(i / width) + 0.5 - height / 2);
    if (away < width * 0.31 - 1) covered++;
    else drawn++;
  }
  expect(covered).toBe(0);
  expect(drawn).toBeGreaterThan(width * height * 0.1);
});

test.each(frames.flatMap(({ animationUrl }) => animationUrl ?? []))('the app can play %s', (url) => {
  const movie = readFileSync(file(url));
  expect(movie.length).toBeLessThanOrEqual(600_000);
  checkMovie(inflateSync(movie));
});
