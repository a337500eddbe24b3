import { statSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import sharp from 'sharp';
import { expect, test } from 'vitest';

type Region = [left: number, top: number, right: number, bottom: number];

interface Sheet {
  size: [width: number, height: number];
  /** Separate pictures. */
  pictures?: Region[];
  /** Textures that fill their region. Some are inside a picture. */
  skins?: Region[];
  /** The area of the portrait in a ring. */
  free?: [x: number, y: number, halfWide: number, halfTall: number];
}

const packed = (name: string) => fileURLToPath(new URL(`../../public/assets/orvik/svip/${name}.png`, import.meta.url));

// The regions that the app uses.
const sheets: Record<string, Sheet> = {
  svip5_amethyst: {
    size: [1120, 1112],
    skins: [
      [326, 86, 391, 195],
      [350, 239, 428, 332],
      [1014, 940, 1105, 1099],
    ],
  },
  svip6_coral: {
    size: [1248, 1224],
    pictures: [
      [55, 638, 598, 1211],
      [732, 673, 1164, 1178],
      [713, 35, 1235, 611],
      [65, 48, 645, 590],
    ],
    skins: [
      [1074, 105, 1177, 272],
      [947, 294, 1005, 406],
      [891, 842, 1026, 1030],
    ],
    free: [326.5, 924.5, 214, 226],
  },
  svip7_auric: {
    size: [1504, 1008],
    pictures: [
      [24, 556, 491, 1000],
      [1184, 630, 1496, 957],
    ],
    free: [257.5, 778, 186, 177],
  },
  svip8_rose: {
    size: [1512, 1008],
    pictures: [
      [536, 503, 1070, 1000],
      [1154, 549, 1504, 967],
    ],
    free: [803, 751.5, 212, 198],
  },
  svip9_celestial: {
    size: [1264, 848],
    pictures: [
      [482, 481, 866, 840],
      [957, 503, 1257, 839],
    ],
    free: [674, 660.5, 153, 143],
  },
  svip10_imperial: { size: [1104, 1064], pictures: [[766, 765, 1093, 1055]] },
};

test.each(Object.entries(sheets))('the regions of %s contain their pictures', async (name, sheet) => {
  const { size, pictures = [], skins = [], free } = sheet;
  const file = packed(`${name}_atlas`);
  expect(statSync(file).size).toBeLessThan(500_000);
  const { data, info } = await sharp(file).ensureAlpha().extractChannel(3).raw().toBuffer({ resolveWithObject: true });
  expect([info.width, info.height]).toEqual(size);
  const alphas = (wanted: (x: number, y: number) => boolean) =>
    data.filter((_, i) => wanted((i % info.width) + 0.5, Math.floor(i / info.width) + 0.5));
  const inside =
    ([left, top, right, bottom]: Region) =>
    (x: number, y: number) =>
      x > left && x < right && y > top && y < bottom;

  for (const skin of skins) expect(Math.min(...alphas(inside(skin))), `opaque at ${skin}`).toBeGreaterThan(249);
  for (const picture of pictures) {
    const covered = alphas(inside(picture)).filter((alpha) => alpha > 128).length;
    expect(covered, `drawn at ${picture}`).toBeGreaterThan(10_000);
  }
  // Between the regions everything must be transparent, because neighbours would show at the edges of a picture that is
  // scaled down.
  const all = [...pictures, ...skins].map(inside);
  expect(Math.max(...new Set(alphas((x, y) => !all.some((region) => region(x, y)))))).toBe(0);
  if (!free) return;
  const [middleX, middleY, halfWide, halfTall] = free;
  const portrait = alphas((x, y) => Math.hypot((x - middleX) / (halfWide - 1), (y - middleY) / (halfTall - 1)) < 1);
  expect(Math.max(...new Set(portrait)), 'over the portrait').toBe(0);
});

test('every level has a gift', async () => {
  for (let level = 1; level <= 10; level++) {
    const { width, height, hasAlpha } = await sharp(packed(`svip-${level}`)).metadata();
    expect([width, height, hasAlpha]).toEqual([360, 360, true]);
  }
});
