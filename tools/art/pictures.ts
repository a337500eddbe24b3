/*
 * Turns each entry of a gift's pictures into one PNG file, or one per frame if it has several, and
 * returns the paths by name. Entries with a subject are photographed in the browser page, which
 * imports the gift's module itself; the others are computed here in Node. Both arrive as raw
 * pixels, which sharp encodes.
 */
import { existsSync, mkdirSync, readdirSync } from 'node:fs';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { computed, unpacked } from './studio/darkroom.ts';
import type { Gift } from './studio/gift.ts';

interface Wish {
  /** Only renders pictures whose name starts with this. */
  only?: string;
  /** Samples per pixel in each direction. 1 is enough for a preview. */
  fine?: number;
}

/**
 * Renders the pictures of a gift and saves them as PNG files in `folder`. The animation is then built from these files.
 */
export async function makePictures(
  page: Page,
  source: string,
  gift: Pick<Gift, 'pictures'> & { still?: string },
  folder: string,
  { only, fine }: Wish,
): Promise<Record<string, string>> {
  mkdirSync(folder, { recursive: true });
  const kept = new Set(readdirSync(folder));
  const files: Record<string, string> = {};
  for (const [picture, made] of Object.entries(gift.pictures)) {
    const frames = 'subject' in made ? (made.frames ?? 0) : 0;
    // The last frame stops short of 1, which would repeat the first one in a loop: 4 frames get t
    // = 0, 0.25, 0.5 and 0.75.
    const moments = frames
      ? Array.from({ length: frames }, (_, i) => ({ name: `${picture}${i}`, t: i / frames }))
      : [{ name: picture, t: 'subject' in made ? (made.at ?? 0) : 0 }];
    for (const { name, t } of moments) {
      files[name] = `${folder}/${name}.png`;
      // A skipped picture keeps its path in the result, so its file must be there from an earlier
      // run. If it is missing, it is rendered although the prefix doesn't match.
      if (only !== undefined && 'subject' in made && !picture.startsWith(only) && kept.has(`${name}.png`)) continue;
      const start = Date.now();
      const photo =
        'subject' in made
          ? unpacked(
              await page.evaluate(
                async ([source, picture, t, fine]) => {
                  const [{ default: gift }, { photograph }] = await Promise.all([
                    import(source),
                    import('/tools/art/studio/darkroom.ts' as string),
                  ]);
                  return photograph(gift, picture, t, fine);
                },
                [source, picture, t, fine ?? made.samples ?? (frames ? 2 : 3)] as const,
              ),
            )
          : computed(made);
      await sharp(photo.pixels, { raw: { width: photo.width, height: photo.height, channels: 4 } })
        .png()
        .toFile(files[name]);
      if ('subject' in made) console.log(`${name}: ${((Date.now() - start) / 1000).toFixed(1)} s`);
    }
  }
  if (!gift.still) return files;
  // A name without a picture gives undefined here, which the next check turns into an error.
  files.still = files[gift.still]!;
  if (!existsSync(files.still)) throw new Error(`There is no picture "${gift.still}" for the catalog`);
  return files;
}
