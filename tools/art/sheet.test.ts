/*
 * Checks the finished atlases and posters on disk, without running the code that packs them. It
 * decodes each atlas to raw pixels, then tests its size, its empty margins, the motion between
 * frames and, for one of them, the opening for the portrait.
 */
import { fileURLToPath } from 'node:url';
import sharp from 'sharp';
import { expect, test } from 'vitest';

const folder = fileURLToPath(new URL('../../public/assets/orvik/svip/', import.meta.url));
/**
 * Has to match the constants of the same names in sheet.ts.
 */
const [columns, gutter] = [8, 2];
/** The ellipse in a cell where the user's picture is visible. */
const free = { x: 95, y: 90.4, wide: 56.6, tall: 49.9 };

test.each([
  { name: 'frame-10', width: 192, height: 192, frames: 135 },
  { name: 'bubble-7', width: 160, height: 90, frames: 97 },
  { name: 'bubble-8', width: 160, height: 90, frames: 97 },
  { name: 'bubble-9', width: 160, height: 101, frames: 97 },
  { name: 'bubble-10', width: 160, height: 90, frames: 97 },
])('$name is a closed loop of clean cells', async ({ name, width, height, frames }) => {
  const { data, info } = await sharp(`${folder}approved-${name}-atlas.png`)
    .ensureAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  const slot = { width: width + 2 * gutter, height: height + 2 * gutter };
  // 97 frames fill 13 rows and leave 7 slots empty, which must be transparent as well.
  const rows = Math.ceil(frames / columns);
  expect([info.width, info.height]).toEqual([columns * slot.width, rows * slot.height]);

  let astray = 0;
  for (let i = 0; i < info.width * info.height; i++) {
    const [x, y] = [i % info.width, Math.floor(i / info.width)];
    const [left, top] = [(x % slot.width) - gutter, (y % slot.height) - gutter];
    const frame = Math.floor(y / slot.height) * columns + Math.floor(x / slot.width);
    const inside = left >= 0 && top >= 0 && left < width && top < height && frame < frames;
    if (!inside && data[i * 4 + 3]) astray++;
  }
  expect(astray, 'pixels between the cells and after the last one').toBe(0);

  // The index of the red byte of a pixel, counted from the top left of the cell without its
  // margin.
  const pixel = (frame: number, x: number, y: number) => {
    const row = Math.floor(frame / columns) * slot.height + gutter + y;
    return 4 * (row * info.width + (frame % columns) * slot.width + gutter + x);
  };
  const change = (from: number, to: number) => {
    let sum = 0;
    for (let y = 0; y < height; y++) {
      for (let x = 0; x < width; x++) {
        const [a, b] = [pixel(from, x, y), pixel(to, x, y)];
        // Weighted by alpha, so that the hidden colour of transparent pixels doesn't count as
        // motion.
        for (let c = 0; c < 4; c++) sum += Math.abs(data[a + c]! * data[a + 3]! - data[b + c]! * data[b + 3]!);
      }
    }
    return sum;
  };
  const changes = Array.from({ length: frames - 1 }, (_, i) => change(i, i + 1));
  expect(Math.max(...changes), 'it moves').toBeGreaterThan(0);
  // The jump back may be at most a fifth larger than the largest step within the loop.
  expect(change(frames - 1, 0), 'the last frame leads into the first').toBeLessThanOrEqual(1.2 * Math.max(...changes));

  const poster = await sharp(`${folder}approved-${name}-poster.png`).metadata();
  expect([poster.width, poster.height, poster.hasAlpha]).toEqual([2 * width, 2 * height, true]);

  if (name !== 'frame-10') return;
  const alphas = { inside: 0, rim: 255 };
  for (let frame = 0; frame < frames; frame++) {
    for (let y = 0; y < height; y++) {
      for (let x = 0; x < width; x++) {
        // Exactly 1 on the edge of the ellipse, measured from the centre of the pixel. The strip
        // from 0.95 to 1 goes untested, because the art overlaps the edge by about a pixel, which
        // starts it near 0.98.
        const away = Math.hypot((x + 0.5 - free.x) / free.wide, (y + 0.5 - free.y) / free.tall);
        const alpha = data[pixel(frame, x, y) + 3]!;
        if (away < 0.95) alphas.inside = Math.max(alphas.inside, alpha);
        if (away > 1 && away < 1.02) alphas.rim = Math.min(alphas.rim, alpha);
      }
    }
  }
  expect(alphas.inside, 'over the portrait').toBe(0);
  expect(alphas.rim, 'no gap around the portrait').toBeGreaterThan(200);
});
