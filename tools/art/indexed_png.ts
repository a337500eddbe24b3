import { crc32, deflateSync } from 'node:zlib';
import { clamp } from './studio/numbers.ts';

interface Picture {
  width: number;
  height: number;
  /** Red, green, blue and alpha, row by row from the top. Alpha isn't written to the file. */
  pixels: Uint8Array;
}

/**
 * A colour of the picture. Its weight in the palette is higher if it is dark, because the eye sees smaller differences
 * there.
 */
interface Swatch {
  color: Color;
  weight: number;
}
type Color = [red: number, green: number, blue: number];

/**
 * Creates a PNG with 256 colours for large dark pictures, with at most `most` bytes. Smooth gradients use ordered
 * dithering between two similar colours, which avoids visible steps and compresses better than random noise.
 */
export function indexedPng({ width, height, pixels }: Picture, most: number): Buffer {
  const counts = new Map<number, number>();
  const key = (i: number) => (pixels[i]! << 16) | (pixels[i + 1]! << 8) | pixels[i + 2]!;
  for (let i = 0; i < pixels.length; i += 4) {
    // In smooth areas, steps would be visible.
    const calm = i > 16 && contrast(pixels, i, i - 16) < 12;
    counts.set(key(i), (counts.get(key(i)) ?? 0) + (calm ? 2 : 1));
  }
  const swatches = [...counts].map(([rgb, count]): Swatch => {
    const color: Color = [rgb >> 16, (rgb >> 8) & 255, rgb & 255];
    // Reduces the weight of large areas such as the sky, which would otherwise take all colours from small details.
    return { color, weight: count ** 0.6 / (0.4 + Math.max(...color) / 255) };
  });
  const palette = settled(divided(swatches, 256), swatches);

  const mixes = new Map<number, Mix>();
  const mixOf = (...color: Color): Mix => {
    const rgb = (color[0] << 16) | (color[1] << 8) | color[2];
    const mix = mixes.get(rgb) ?? mixed(color, palette);
    mixes.set(rgb, mix);
    return mix;
  };
  const even = (value: number) => Math.min((value + 1) & ~1, 254);
  /** `loose` is the allowed error in detailed areas. */
  const woven = (loose: number): Buffer => {
    const rows = Buffer.alloc((width + 1) * height);
    for (let y = 0; y < height; y++) {
      for (let x = 0; x < width; x++) {
        const i = (y * width + x) * 4;
        const color: Color = [pixels[i]!, pixels[i + 1]!, pixels[i + 2]!];
        const at = y * (width + 1) + x + 1;
        const before = x && y ? [rows[at - 1]!, rows[at - width - 1]!] : [];
        const rough = before.length ? Math.max(contrast(pixels, i, i - 4), contrast(pixels, i, i - width * 4)) : 0;
        // Compares with pixels further away, to distinguish smooth gradients from fine textures.
        const far = x > 3 && y > 3 ? contrast(pixels, i, i - 16) + contrast(pixels, i, i - width * 16) : 0;
        if (rough < 7 && far < 24) {
          // Ignores the lowest bit, which contains noise from the canvas.
          const mix = mixOf(even(color[0]), even(color[1]), even(color[2]));
          rows[at] = mix.part > weave[(y & 3) * 4 + (x & 3)]! ? mix.other : mix.nearest;
          continue;
        }
        // In detailed areas small errors aren't visible, and repeating the previous colour compresses well. Dark areas
        // allow less, because fine lines would break.
        const { nearest } = mixOf(...color);
        const seen = clamp(Math.max(...color) / 90, 0.15, 1);
        const allowed = distance(color, palette[nearest]!) + loose * seen * clamp(rough, 5, 150);
        rows[at] = before.find((index) => distance(color, palette[index]!) < allowed) ?? nearest;
      }
    }
    return deflateSync(rows, { level: 9, memLevel: 9 });
  };
  let data = woven(1);
  // Searches for the smallest error that meets the file size.
  let [tight, loose] = [1, 400];
  while (data.length > most - 1000 && loose / tight > 1.1) {
    const between = Math.sqrt(tight * loose);
    const tried = woven(between);
    if (tried.length > most - 1000) tight = between;
    else loose = between;
  }
  if (data.length > most - 1000) data = woven(loose);

  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([8, 3, 0, 0, 0], 8);
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    chunk('PLTE', Buffer.from(palette.flatMap((color) => color.map(Math.round)))),
    chunk('IDAT', data),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

const contrast = (pixels: Uint8Array, a: number, b: number): number =>
  Math.abs(pixels[a]! - pixels[b]!) +
  Math.abs(pixels[a + 1]! - pixels[b + 1]!) +
  Math.abs(pixels[a + 2]! - pixels[b + 2]!);

const weave = [0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5].map((step) => (step + 0.5) / 16);

function chunk(name: string, data: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(name), data]);
  const frame = Buffer.alloc(8);
  frame.writeUInt32BE(data.length, 0);
  frame.writeUInt32BE(crc32(named), 4);
  return Buffer.concat([frame.subarray(0, 4), named, frame.subarray(4)]);
}

/** Median cut: repeatedly splits the box with the widest range of colours. */
function divided(swatches: Swatch[], count: number): Color[] {
  const boxes = [box(swatches)];
  while (boxes.length < count) {
    const widest = boxes.reduce((best, each) => (each.spread > best.spread ? each : best));
    if (!widest.spread) break;
    const { swatches, axis, mean } = widest;
    const low = swatches.filter(({ color }) => color[axis]! <= mean[axis]!);
    const high = swatches.filter(({ color }) => color[axis]! > mean[axis]!);
    boxes.splice(boxes.indexOf(widest), 1, box(low), box(high));
  }
  return boxes.map(({ mean }) => mean);
}

function box(swatches: Swatch[]): { swatches: Swatch[]; mean: Color; axis: number; spread: number } {
  const [sum, squares] = [[0, 0, 0] as Color, [0, 0, 0]];
  let weight = 0;
  for (const { color, weight: own } of swatches) {
    weight += own;
    for (let c = 0; c < 3; c++) {
      sum[c]! += color[c]! * own;
      squares[c]! += color[c]! ** 2 * own;
    }
  }
  const mean = sum.map((part) => part / weight) as Color;
  const spreads = squares.map((part, c) => (swatches.length > 1 ? part - mean[c]! ** 2 * weight : 0));
  const spread = Math.max(...spreads);
  return { swatches, mean, axis: spreads.indexOf(spread), spread: spread < 1e-6 ? 0 : spread };
}

/** Refines the palette with k-means: moves each colour to the average of its nearest ones. */
function settled(palette: Color[], swatches: readonly Swatch[]): Color[] {
  // A sample of the colours is enough for the average.
  const some = swatches.filter((_, i) => i % Math.ceil(swatches.length / 30_000) === 0);
  let colors = palette;
  for (let round = 0; round < 4; round++) {
    const sums = colors.map(() => [0, 0, 0, 0]);
    for (const { color, weight } of some) {
      const sum = sums[nearest(color, colors)]!;
      for (let c = 0; c < 3; c++) sum[c]! += color[c]! * weight;
      sum[3]! += weight;
    }
    colors = colors.map((color, i) =>
      sums[i]![3] ? (sums[i]!.slice(0, 3).map((part) => part / sums[i]![3]!) as Color) : color,
    );
  }
  return colors.map((color) => color.map(Math.round) as Color);
}

const distance = (a: Color, b: Color): number =>
  2 * (a[0] - b[0]) ** 2 + 4 * (a[1] - b[1]) ** 2 + 3 * (a[2] - b[2]) ** 2;

function nearest(color: Color, palette: readonly Color[]): number {
  let [best, away] = [0, Number.POSITIVE_INFINITY];
  for (let i = 0; i < palette.length; i++) {
    const own = distance(color, palette[i]!);
    if (own < away) [best, away] = [i, own];
  }
  return best;
}

interface Mix {
  nearest: number;
  other: number;
  /** The share of the other colour. */
  part: number;
}

/** Returns the nearest colour, and the second one that approximates the colour best in a mix. */
function mixed(color: Color, palette: readonly Color[]): Mix {
  const first = nearest(color, palette);
  const from = palette[first]!;
  let best: Mix = { nearest: first, other: first, part: 0 };
  let away = distance(color, from);
  // The maximum distance between two colours, because a mix of very different ones shows dots.
  const reach = 3000;
  for (let i = 0; i < palette.length; i++) {
    const to = palette[i]!;
    const length = distance(from, to);
    if (i === first || length > reach) continue;
    const along =
      (2 * (color[0] - from[0]) * (to[0] - from[0]) +
        4 * (color[1] - from[1]) * (to[1] - from[1]) +
        3 * (color[2] - from[2]) * (to[2] - from[2])) /
      length;
    if (along <= 0) continue;
    // Only a few different shares, because repeated patterns compress better.
    const part = Math.round(Math.min(along, 0.5) * 4) / 4;
    if (!part) continue;
    const reached = from.map((value, c) => value + (to[c]! - value) * part) as Color;
    const own = distance(color, reached) + 0.02 * length;
    if (own < away) [best, away] = [{ nearest: first, other: i, part }, own];
  }
  return best;
}
