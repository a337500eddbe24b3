import { statSync } from 'node:fs';
import sharp from 'sharp';
import type { Atlas } from './studio/atlas.ts';

/** Places each picture in its region. */
export async function packAtlas(atlas: Atlas, files: Record<string, string>, to: string): Promise<void> {
  const { width, height, regions, full = [], rims = {} } = atlas;
  const pictures = Object.entries(regions).map(async ([name, [left, top]]) => {
    const rim = rims[name];
    const file = files[name]!;
    if (full.includes(name)) return { input: await sharp(file).removeAlpha().png().toBuffer(), left, top };
    return { input: rim ? await rimmed(file, rim) : file, left, top };
  });
  const sheet = sharp({ create: { width, height, channels: 4, background: '#0000' } }).composite(
    await Promise.all(pictures),
  );
  const { data } = await sheet.raw().toBuffer({ resolveWithObject: true });
  // Rounds nearly transparent and nearly opaque pixels, which would otherwise use up colours of the palette.
  for (let i = 0; i < data.length; i += 4) {
    if (data[i + 3]! < 10) data.fill(0, i, i + 4);
    else if (data[i + 3]! > 235) data[i + 3] = 255;
  }
  await sharp(data, { raw: { width, height, channels: 4 } })
    .png({ palette: true, quality: 92, effort: 10, compressionLevel: 9 })
    .toFile(to);
  console.log(`${to}: ${Math.round(statSync(to).size / 1000)} KB`);
}

async function rimmed(file: string, { color, width }: { color: string; width: number }): Promise<Buffer> {
  const { width: wide, height: tall } = await sharp(file).metadata();
  // Blurring and then sharpening the mask enlarges it.
  const mask = await sharp(file).extractChannel(3).blur(width).linear(9, -90).toColourspace('b-w').raw().toBuffer();
  const shadow = await sharp({ create: { width: wide, height: tall, channels: 3, background: color } })
    .joinChannel(mask, { raw: { width: wide, height: tall, channels: 1 } })
    .png()
    .toBuffer();
  return sharp(shadow)
    .composite([{ input: file }])
    .png()
    .toBuffer();
}
