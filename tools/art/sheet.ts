import { mkdirSync, statSync } from 'node:fs';
import { dirname } from 'node:path';
import sharp from 'sharp';
import type { Gift } from './studio/gift.ts';

const columns = 8;

/** The margin of each cell in its slot, because neighbours would bleed in when the app enlarges them. */
const gutter = 2;

/**
 * Packs frames that were drawn at twice the size of their cell. The first one is also saved in full size, and is shown
 * until the sheet has loaded.
 */
export async function packCells(drawn: readonly Buffer[], to: string, free?: Gift['free']): Promise<void> {
  const { width, height } = await sharp(drawn[0]).metadata();
  const frames = free ? await Promise.all(drawn.map((frame) => opened(frame, free))) : drawn;
  const cell = { width: width / 2, height: height / 2 };
  const slot = { width: cell.width + 2 * gutter, height: cell.height + 2 * gutter };
  const cells = await Promise.all(
    frames.map(async (frame, i) => ({
      input: await sharp(frame).resize(cell.width, cell.height, { kernel: 'mitchell' }).png().toBuffer(),
      left: (i % columns) * slot.width + gutter,
      top: Math.floor(i / columns) * slot.height + gutter,
    })),
  );
  const size = { width: slot.width * columns, height: slot.height * Math.ceil(frames.length / columns) };
  const sheet = sharp({ create: { ...size, channels: 4, background: '#0000' } }).composite(cells);
  const packed = { palette: true, colours: 256, dither: 0, effort: 10, compressionLevel: 9 };
  await sharp(await sheet.png().toBuffer())
    .png(packed)
    .toFile(`${to}-atlas.png`);
  await sharp(frames[0]).png({ palette: true, quality: 92, effort: 10 }).toFile(`${to}-poster.png`);
  console.log(`${to}-atlas.png: ${Math.round(statSync(`${to}-atlas.png`).size / 1000)} KB`);
}

/** Makes the area of the user's picture transparent. The art overlaps its edge by a pixel of the cell. */
function opened(frame: Buffer, [x, y, halfWide, halfTall]: NonNullable<Gift['free']>): Promise<Buffer> {
  const place = `<ellipse cx="${x}" cy="${y}" rx="${halfWide - 2}" ry="${halfTall - 2}"/>`;
  const size = `width="${Math.ceil(x + halfWide)}" height="${Math.ceil(y + halfTall)}"`;
  const input = Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" ${size}>${place}</svg>`);
  return sharp(frame)
    .composite([{ input, left: 0, top: 0, blend: 'dest-out' }])
    .png()
    .toBuffer();
}

/**
 * Arranges the frames in rows of eight. The first one is also saved separately, and is shown until the sheet has
 * loaded.
 */
export async function packSheet(frames: readonly Buffer[], to: string): Promise<void> {
  const { width, height } = await sharp(frames[0]).metadata();
  const sheet = sharp({
    create: {
      width: width * columns,
      height: height * Math.ceil(frames.length / columns),
      channels: 4,
      background: '#0000',
    },
  }).composite(
    frames.map((input, i) => ({ input, left: (i % columns) * width, top: Math.floor(i / columns) * height })),
  );
  mkdirSync(dirname(to), { recursive: true });
  // No dithering, so that static parts are identical in all frames and compress well.
  const packed = { palette: true, colours: 128, dither: 0, effort: 10, compressionLevel: 9 };
  await sharp(await sheet.png().toBuffer())
    .png(packed)
    .toFile(`${to}-frames.png`);
  await sharp(frames[0]).png({ palette: true, quality: 90, effort: 10 }).toFile(`${to}-poster.png`);
  console.log(`${to}-frames.png: ${Math.round(statSync(`${to}-frames.png`).size / 1000)} KB`);
}
