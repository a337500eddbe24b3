/*
 * Renders pictures in a browser page and encodes them in Node. The first part of a name selects a
 * family, which decides the module to import, the sampling, the encoding and the target folder.
 * The page draws the piece and returns its pixels; `sharp` then writes a lossless copy to the
 * cache and, unless `look` is set, the packed file to its place in the project.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import sharp, { type Sharp } from 'sharp';
import { indexedPng } from './indexed_png.ts';
import { unpacked } from './studio/darkroom.ts';

const root = new URL('../../', import.meta.url);

interface Family {
  /** The folder for the pictures, and how they are encoded. */
  to: string;
  /**
   * Used only as the file extension, so it must agree with what `pack` produces.
   */
  format: 'png' | 'svg' | 'webp';
  pack: (picture: Sharp) => Promise<Buffer>;
  /** Samples per pixel in each direction. */
  samples?: number;
  /** The scale relative to the stage, which is also used for animations that must stay small. */
  sharpness?: number;
  /** A file that exports all pictures. By default, each has its own file. */
  source?: string;
}

/**
 * The keys are also the folders below tools/art that contain the modules.
 */
const families: Record<string, Family> = {
  badges: {
    source: 'medals',
    to: 'backend/profiles/badges/',
    format: 'webp',
    pack: (picture) => picture.webp({ quality: 88, alphaQuality: 90, effort: 6 }).toBuffer(),
  },
  bubbles: {
    to: 'public/assets/orvik/bubbles/',
    format: 'png',
    pack: (picture) => picture.png({ palette: true, quality: 90, effort: 10 }).toBuffer(),
  },
  cars: {
    source: 'arrivals',
    samples: 4,
    to: 'public/assets/orvik/svip/',
    format: 'png',
    pack: (picture) => picture.png({ palette: true, quality: 90, effort: 10 }).toBuffer(),
  },
  drawings: {
    to: 'public/assets/orvik/gifts/',
    format: 'svg',
    // Wraps a WebP picture in an SVG file of the same size. The data is embedded as Base64, which
    // makes it a third larger.
    pack: async (picture) => {
      const { width, height } = await picture.metadata();
      const file = await picture.webp({ quality: 84, alphaQuality: 90, effort: 6 }).toBuffer();
      const size = `width="${width}" height="${height}"`;
      const image = `<image ${size} href="data:image/webp;base64,${file.toString('base64')}"/>`;
      return Buffer.from(
        `<svg xmlns="http://www.w3.org/2000/svg" ${size} viewBox="0 0 ${width} ${height}">${image}</svg>\n`,
      );
    },
  },
  events: {
    to: 'public/assets/orvik/events/',
    format: 'webp',
    // Drops the alpha channel without blending, so these pictures should be opaque.
    pack: (picture) => picture.removeAlpha().webp({ quality: 84, effort: 6 }).toBuffer(),
  },
  frames: {
    to: 'backend/frames/art/',
    format: 'webp',
    sharpness: 1.5,
    pack: (picture) => picture.webp({ quality: 88, alphaQuality: 95, effort: 6 }).toBuffer(),
  },
  profile_cards: {
    source: 'svip',
    samples: 2,
    to: 'public/assets/orvik/profile_cards/',
    format: 'png',
    pack: async (picture) => {
      const { data, info } = await picture.ensureAlpha().raw().toBuffer({ resolveWithObject: true });
      // The wide ones are for tablets and desktops.
      return indexedPng({ ...info, pixels: data }, info.width > 1000 ? 750_000 : 480_000);
    },
  },
  svip: {
    to: 'public/assets/orvik/svip/',
    format: 'png',
    pack: (picture) => picture.png({ palette: true, quality: 90, effort: 10 }).toBuffer(),
  },
  profile: {
    to: 'public/assets/orvik/profile/',
    format: 'webp',
    pack: (picture) => picture.webp({ quality: 86, alphaQuality: 90, effort: 6 }).toBuffer(),
  },
};

/** Renders single pictures: `profile/wallet` is the subject or scene in profile/wallet.ts. */
export async function makeStills(
  page: Page,
  names: readonly string[],
  { fine, look = false }: { fine?: number; look?: boolean },
): Promise<void> {
  for (const name of names) {
    const start = Date.now();
    const [folder, piece] = name.split('/') as [string, string];
    // `cars/gold` imports cars/arrivals.ts with 4 samples and writes svip/gold.png. Without a
    // `source`, the piece names its own module. An unknown folder throws here.
    const { source = piece, to, format, pack, samples = 3, sharpness = 1 } = families[folder]!;
    const { width, height, pixels } = unpacked(
      await page.evaluate(
        async ([source, piece, fine, sharpness]) => {
          // This function runs in the page and can't see variables of this module, so everything
          // it needs is passed as an argument. The paths are resolved by the page, which must
          // therefore be on a server that provides /tools/art/.
          const [{ default: one, pieces }, { photographed, packed }, { painted }, { setSharpness }] = await Promise.all(
            [
              import(source),
              import('/tools/art/studio/darkroom.ts' as string),
              import('/tools/art/studio/scene.ts' as string),
              import('/tools/art/studio/stage.ts' as string),
            ],
          );
          // Set for every picture, because the page is reused and the 1.5 of `frames` should not
          // carry over to the next family.
          setSharpness(sharpness);
          // A piece that isn't in `pieces` falls back to the default export. Functions create a
          // subject to photograph; anything else is painted as a scene.
          const made = pieces?.[piece] ?? one;
          return typeof made === 'function' ? photographed(made(), 0.25, fine) : packed(await painted(made, fine));
        },
        [`/tools/art/${folder}/${source}.ts`, piece, fine ?? samples, sharpness] as const,
      ),
    );
    const picture = sharp(pixels, { raw: { width, height, channels: 4 } });
    // Keeps the uncompressed picture, for viewing and for trying other encodings.
    const drawn = fileURLToPath(new URL(`tools/art/.cache/${name}.png`, root));
    mkdirSync(dirname(drawn), { recursive: true });
    // Cloned, because `png()` changes the instance that `pack` still needs.
    await picture.clone().png().toFile(drawn);
    // The target folder must exist already. `cars` and `svip` share one, so their pieces need
    // different names.
    if (!look) writeFileSync(fileURLToPath(new URL(`${to}${piece}.${format}`, root)), await pack(picture));
    console.log(`${name}: ${((Date.now() - start) / 1000).toFixed(1)} s`);
  }
}
