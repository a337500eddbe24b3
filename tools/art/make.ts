import { mkdirSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { parseArgs } from 'node:util';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { withDrawingPage } from '../drawing_page.ts';
import { packAtlas } from './atlas.ts';
import { makeEffect } from './effects.ts';
import { film } from './film.ts';
import { packGift } from './packed_gifts.ts';
import { makePictures } from './pictures.ts';
import { packCells, packSheet } from './sheet.ts';
import type { Projector } from './show/projector.ts';
import { svga } from './show/svga.ts';
import { makeStills } from './stills.ts';
import type { Atlas } from './studio/atlas.ts';
import { type Gift, isLight, sizesInShow } from './studio/gift.ts';

// npm run art -- crown                  renders the crown's pictures and its animation
// npm run art -- crown --only=halo      … only pictures whose name starts with this; `--only=none` only the animation
// npm run art -- crown --look           … a preview: tools/art/.cache/crown/look.png
// npm run art -- crown --fine=1         … fast and coarse
// npm run art -- profile/wallet         renders a single picture: the subject in profile/wallet.ts
// npm run art -- loops/phoenix          renders the animation of a frame
// npm run art -- atlases/svip6_coral    renders a level's atlas: several pictures in one file
// npm run art -- effects/crown          renders the pictures of a camera effect
// npm run art -- sheets/golden-dragon   renders the animated art of a chat bubble as a sprite sheet

const { positionals, values } = parseArgs({
  allowPositionals: true,
  options: {
    only: { type: 'string' },
    fine: { type: 'string' },
    look: { type: 'boolean' },
    moments: { type: 'string' },
    height: { type: 'string' },
  },
});
const results = fileURLToPath(new URL('../../backend/gifts/art/', import.meta.url));
const frames = fileURLToPath(new URL('../../backend/frames/art/', import.meta.url));
const bubbles = fileURLToPath(new URL('../../public/assets/orvik/bubbles/', import.meta.url));
const levels = fileURLToPath(new URL('../../public/assets/orvik/svip/', import.meta.url));
const stillSize = 256;

const browserArgs = ['--use-angle=swiftshader', '--enable-unsafe-swiftshader', '--ignore-gpu-blocklist'];
const isFilm = (name: string) => !name.includes('/') || /^(atlases|loops|sheets)\//.test(name);
const isWorn = (name: string) => name.startsWith('effects/');
const stills = positionals.filter((name) => !isFilm(name) && !isWorn(name));
if (stills.length) {
  const fine = values.fine ? Number(values.fine) : undefined;
  await withDrawingPage((page) => makeStills(page, stills, { fine, look: values.look }), browserArgs);
}
for (const name of positionals.filter(isWorn)) {
  const { only, look } = values;
  const fine = values.fine ? Number(values.fine) : undefined;
  await withDrawingPage((page) => makeEffect(page, name.slice('effects/'.length), { only, fine, look }), browserArgs);
}
for (const name of positionals.filter(isFilm)) {
  // A new page for each gift, because a page can only hold the reflection data of one subject.
  await withDrawingPage((page) => make(page, name), browserArgs);
}

async function make(page: Page, name: string): Promise<void> {
  page.on('pageerror', (error) => console.error(error));
  page.on('console', (message) => {
    if (message.type() === 'error') console.error(message.text().slice(0, 1500));
  });
  const file = name.includes('/') ? `${name}.ts` : `gifts/${name}.ts`;
  const source = `/tools/art/${file}`;
  const folder = fileURLToPath(new URL(`./.cache/${name}`, import.meta.url));
  if (name.startsWith('atlases/')) {
    const { default: atlas }: { default: Atlas } = await import(`./${file}`);
    const wish = { only: values.only, fine: values.fine ? Number(values.fine) : undefined };
    await packAtlas(
      atlas,
      await makePictures(page, source, atlas, folder, wish),
      `${levels}${name.split('/')[1]}_atlas.png`,
    );
    return;
  }
  const { default: gift }: { default: Gift } = await import(`./${file}`);
  const files = await makePictures(page, source, gift, folder, {
    only: values.only,
    fine: values.fine ? Number(values.fine) : undefined,
  });
  await look(page, source, name, files, `${folder}/look.png`);
  if (values.look) return;
  if (name.startsWith('loops/')) {
    writeFileSync(`${frames}${name.slice('loops/'.length)}.svga`, await asSvga(gift, files));
    return;
  }

  if (name.startsWith('sheets/approved-')) {
    await packCells(await frameFiles(page), `${levels}${name.slice('sheets/'.length)}`, gift.free);
    return;
  }

  if (name.startsWith('sheets/')) {
    await packSheet(await frameFiles(page), `${bubbles}${name.slice('sheets/'.length)}`);
    return;
  }

  mkdirSync(`${results}stills`, { recursive: true });
  await sharp(files.still)
    .resize(stillSize, stillSize, { fit: 'contain', background: '#0000' })
    .webp({ quality: 84, alphaQuality: 90, effort: 6 })
    .toFile(`${results}stills/${name}.webp`);
  packGift(name);
  const animation = gift.format === 'svga' ? await asSvga(gift, files) : await asFilm(page);
  writeFileSync(`${results}${name}.${gift.format}`, animation);
  console.log(`${name}.${gift.format}: ${Math.round(animation.length / 1000)} KB`);
}

declare global {
  interface Window {
    projector: Projector;
  }
}

async function look(page: Page, source: string, name: string, files: Record<string, string>, to: string) {
  const addresses = Object.fromEntries(
    Object.entries(files).map(([picture, file]) => [
      picture,
      `/tools/art/.cache/${name}/${file.split('/').at(-1)}?${Date.now()}`,
    ]),
  );
  const sheet = await page.evaluate(
    async ([source, addresses, wanted, height]) => {
      const [{ default: gift }, { Projector }] = await Promise.all([
        import(source),
        import('/tools/art/show/projector.ts' as string),
      ]);
      window.projector = await Projector.open(gift, addresses);
      const { seconds } = window.projector.show;
      const moments = wanted?.split(',').map(Number) ?? Array.from({ length: 14 }, (_, i) => (i / 13) * seconds);
      return window.projector.sheet(moments, height);
    },
    [source, addresses, values.moments, Number(values.height ?? 240)] as const,
  );
  writeFileSync(to, fromDataUrl(sheet));
}

async function asSvga(gift: Gift, files: Record<string, string>): Promise<Buffer> {
  const pictures: Record<string, { file: Buffer; width: number; height: number }> = {};
  for (const [name, path] of Object.entries(files)) {
    const { width, height } = await sharp(path).metadata();
    // A palette would add dithering to soft light, but is hardly visible on metal and stones.
    const file = isLight(gift, name)
      ? await sharp(path).png({ compressionLevel: 9, adaptiveFiltering: true }).toBuffer()
      : await sharp(path).png({ palette: true, quality: 92, effort: 10 }).toBuffer();
    pictures[name] = { file, width, height };
  }
  return svga(gift.show(sizesInShow(gift, pictures)), pictures, gift.sharpness);
}

async function asFilm(page: Page): Promise<Buffer> {
  const rate = await page.evaluate(() => window.projector.show.rate);
  return film(await frameFiles(page), Math.round(1000 / rate), 70);
}

/** Returns every frame of the animation as a PNG file. */
async function frameFiles(page: Page): Promise<Buffer[]> {
  const length = await page.evaluate(() => window.projector.show.length);
  const frames: Buffer[] = [];
  for (let i = 0; i < length; i++) {
    frames.push(fromDataUrl(await page.evaluate((i) => window.projector.frame(i), i)));
  }
  return frames;
}

function fromDataUrl(url: string): Buffer {
  return Buffer.from(url.slice(url.indexOf(',') + 1), 'base64');
}
