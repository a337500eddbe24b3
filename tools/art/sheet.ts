import { mkdirSync, statSync } from 'node:fs';
import { dirname } from 'node:path';
import sharp from 'sharp';

const columns = 8;

/** Lays the frames side by side, eight a row, and keeps the first one as what shows until the sheet is there. */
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
  // Without grain: what rests is then the same from frame to frame, and costs its bytes once.
  const packed = { palette: true, colours: 128, dither: 0, effort: 10, compressionLevel: 9 };
  await sharp(await sheet.png().toBuffer())
    .png(packed)
    .toFile(`${to}-frames.png`);
  await sharp(frames[0]).png({ palette: true, quality: 90, effort: 10 }).toFile(`${to}-poster.png`);
  console.log(`${to}-frames.png: ${Math.round(statSync(`${to}-frames.png`).size / 1000)} KB`);
}
