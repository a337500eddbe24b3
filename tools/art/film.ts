import sharp from 'sharp';
import { animatedWebp, type WebpFrame } from './show/animated_webp.ts';

const solid = 240;
const unseen = 10;

/**
 * Reduces the precision of the alpha channel: one value for each 2 × 2 pixels, in steps of 8. WebP stores alpha without
 * loss, so soft smoke would take more space than its colours. This saves a third of the file without a visible
 * difference, and keeps sharp edges.
 */
function calmAlpha(pixels: Buffer, width: number, height: number): void {
  for (let y = 0; y + 2 <= height; y += 2) {
    for (let x = 0; x + 2 <= width; x += 2) {
      const first = (y * width + x) * 4 + 3;
      const block = [first, first + 4, first + width * 4, first + width * 4 + 4];
      const alphas = block.map((at) => pixels[at]!);
      const highest = Math.max(...alphas);
      if (highest - Math.min(...alphas) > 80) continue;
      const mean = (alphas[0]! + alphas[1]! + alphas[2]! + alphas[3]!) / 4;
      const alpha = mean > solid ? 255 : mean < unseen ? 0 : Math.round(mean / 8) * 8;
      const brightest = block[alphas.indexOf(highest)]!;
      for (const at of block) {
        // Empty pixels are black and would cause a dark fringe, so they get the colour of a neighbour.
        if (!pixels[at]) pixels.copy(pixels, at - 3, brightest - 3, brightest);
        pixels[at] = alpha;
      }
    }
  }
}

/** Encodes PNG frames as one film. `milliseconds` is the duration of each frame. */
export async function film(frames: readonly Buffer[], milliseconds: number, quality: number): Promise<Buffer> {
  const { width, height } = await sharp(frames[0]).metadata();
  const packed = await Promise.all(frames.map((frame) => packedFrame(frame, width, height, quality)));
  return animatedWebp(width, height, milliseconds, packed);
}

async function packedFrame(png: Buffer, width: number, height: number, quality: number): Promise<WebpFrame> {
  const pixels = await sharp(png).ensureAlpha().raw().toBuffer();
  calmAlpha(pixels, width, height);
  const { left, top, right, bottom } = filled(pixels, width, height);
  const part = { left, top, width: right - left + 1, height: bottom - top + 1 };
  const file = await sharp(pixels, { raw: { width, height, channels: 4 } })
    .extract(part)
    // Higher efforts take twenty times as long for 3 %.
    .webp({ quality, alphaQuality: 100, effort: 5 })
    .toBuffer();
  return { x: left, y: top, width: part.width, height: part.height, file };
}

/** Returns the smallest rectangle that isn't empty. WebP requires even coordinates. */
function filled(pixels: Buffer, width: number, height: number) {
  let [left, top, right, bottom] = [width, height, -1, -1];
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (!pixels[(y * width + x) * 4 + 3]) continue;
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      bottom = Math.max(bottom, y);
    }
  }
  if (right < 0) return { left: 0, top: 0, right: 1, bottom: 1 };
  return { left: left - (left % 2), top: top - (top % 2), right, bottom };
}
