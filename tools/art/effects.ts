/*
 * Turns the 3D models of a camera effect into WebP pictures, with the rendering done in a browser
 * page and the image work done here with sharp. For each picture, makeEffect photographs the views
 * and moments one by one, arranges them in a grid and hands the sheet to pack. The particles
 * follow as a single row. The preview comes last because makeTile reads the finished sheets back
 * from the folder.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import sharp, { type OverlayOptions, type Sharp } from 'sharp';
import { type EffectMotes, type EffectPart, effectArt } from '../../src/media/effects/effect_art.ts';
import { unpacked } from './studio/darkroom.ts';

/**
 * Resolved from this module and not from the working directory, so the command can be started
 * anywhere.
 */
const results = new URL('../../public/assets/orvik/effects/', import.meta.url);

interface Wish {
  /** Only renders pictures whose name starts with this. */
  only?: string;
  /** Samples per pixel in each direction. */
  fine?: number;
  /**
   * Writes to a cache folder next to this module, which leaves the pictures in the results folder
   * untouched.
   */
  look?: boolean;
}

/**
 * Renders the parts of a camera effect, as listed in `effect_art.ts`: views side by side, and moments below each
 * other.
 */
export async function makeEffect(page: Page, effect: string, { only = '', fine, look }: Wish): Promise<void> {
  // Errors inside the page don't reach Node's console by themselves.
  page.on('pageerror', (error) => console.error(error));
  // This path is imported inside the page, so it is a path on the server that the page was loaded
  // from, not one on disk.
  const source = `/tools/art/effects/${effect}.ts`;
  const { parts, motes } = effectArt[effect]!;
  // Both variants end in a slash, which lets the file names be appended directly.
  const folder = fileURLToPath(
    new URL(look ? `./.cache/effects/${effect}/` : `${effect}/`, look ? import.meta.url : results),
  );
  mkdirSync(folder, { recursive: true });
  for (const part of parts.filter(({ picture }) => picture.startsWith(only))) {
    // Several parts may use the same picture.
    if (parts.find(({ picture }) => picture === part.picture) !== part) continue;
    const start = Date.now();
    // Makes one cell for each pair of view and moment: three turns and four moments give 12 cells
    // in three columns and four rows. A part without a loop has a single row.
    const cells = part.turns.flatMap((degrees, column) =>
      Array.from({ length: part.loop?.moments ?? 1 }, (_, row) => ({ degrees, column, row })),
    );
    const made: OverlayOptions[] = [];
    let [width, height] = [0, 0];
    // Renders all views of one moment before the next, because the reflections between parts are computed for each
    // moment.
    for (const { degrees, column, row } of cells.sort((one, other) => one.row - other.row)) {
      // Four moments are taken at t = 0, 0.25, 0.5 and 0.75. The value 1 is left out because in a
      // loop it equals the start.
      const photo = unpacked(await photograph(page, source, part, degrees, row / (part.loop?.moments ?? 1), fine));
      ({ width, height } = photo);
      made.push({
        input: photo.pixels,
        raw: { width, height, channels: 4 },
        left: column * width,
        top: row * height,
      });
    }
    // The grid takes its cell size from the last photo, so the photos of one part need equal
    // sizes. Glowing parts get a black ground because pack later drops their alpha channel.
    const sheet = sharp({
      create: {
        width: width * part.turns.length,
        height: height * (part.loop?.moments ?? 1),
        channels: 4,
        background: part.glows ? '#000' : '#0000',
      },
    }).composite(made);
    await pack(sheet, `${folder}${part.picture}.webp`, part.glows);
    console.log(`${effect}/${part.picture}: ${((Date.now() - start) / 1000).toFixed(1)} s`);
  }
  if (motes?.picture.startsWith(only)) await makeMotes(page, source, motes, folder, fine);
  // Runs even when a filter skipped some pictures, and it opens the sheet of every part. Those
  // that were skipped must already be in the folder from an earlier run.
  await makeTile(parts, folder);
}

async function makeMotes(page: Page, source: string, motes: EffectMotes, folder: string, fine = 3): Promise<void> {
  const kinds: OverlayOptions[] = [];
  let side = 0;
  for (let kind = 0; kind < motes.kinds; kind++) {
    // Functions can't be passed into the page, so it receives the module path and an index, and
    // builds the particle there.
    const { width, height, pixels } = unpacked(
      await page.evaluate(
        async ([source, kind, fine]) => {
          // The cast to string stops the compiler from resolving a path that exists only for the
          // page.
          const [{ motes }, { photographed }] = await Promise.all([
            import(source),
            import('/tools/art/studio/darkroom.ts' as string),
          ]);
          return photographed(motes[kind](), 0, fine);
        },
        [source, kind, fine] as const,
      ),
    );
    // The width also serves as the height of the row, so particles have to be square and of one
    // size.
    side = width;
    kinds.push({ input: pixels, raw: { width, height, channels: 4 }, left: kind * width, top: 0 });
  }
  const row = sharp({
    create: { width: side * motes.kinds, height: side, channels: 4, background: motes.glows ? '#000' : '#0000' },
  }).composite(kinds);
  await pack(row, `${folder}${motes.picture}.webp`, motes.glows);
}

const tile = { width: 195, height: 174 };

/** Renders the preview for the list of effects: all parts on a face that looks straight ahead. */
async function makeTile(parts: readonly EffectPart[], folder: string): Promise<void> {
  // Pixels per unit of the boxes while the parts are put together. The final scale is chosen
  // further down.
  const unit = 110;
  // Finds the outermost edge over the boxes of all parts. An empty list would give an infinite
  // value, so an effect needs at least one part.
  const edge = (side: (box: EffectPart['box']) => number, outermost: (...values: number[]) => number) =>
    outermost(...parts.map(({ box }) => side(box)));
  const left = edge((box) => box.left, Math.min);
  const top = edge((box) => box.top, Math.min);
  const width = edge((box) => box.left + box.width, Math.max) - left;
  const height = edge((box) => box.top + box.height, Math.max) - top;
  // The results keep the order of the parts, so later parts are drawn over earlier ones although
  // the files are read at the same time.
  const layers = await Promise.all(
    parts.map(async ({ picture, turns, box, loop, glows }) => {
      const file = sharp(`${folder}${picture}.webp`);
      const size = await file.metadata();
      // Recovers the size of one photo from the sheet: a sheet 900 wide with three turns has cells
      // 300 wide.
      const cell = { width: size.width! / turns.length, height: size.height! / (loop?.moments ?? 1) };
      // Cuts out the view at 0 degrees in its first moment. The part must list a turn of 0,
      // otherwise the index is -1 and the cut lies outside the picture.
      const input = await file
        .extract({ left: turns.indexOf(0) * cell.width, top: 0, ...cell })
        .resize(Math.round(box.width * unit), Math.round(box.height * unit), { fit: 'fill' })
        .png()
        .toBuffer();
      const at = { left: Math.round((box.left - left) * unit), top: Math.round((box.top - top) * unit) };
      // With screen blending the black ground of a glowing part adds nothing, so only its light
      // remains.
      return { input, ...at, blend: glows ? ('screen' as const) : ('over' as const) };
    }),
  );
  // Position and size are rounded separately and can together go a pixel too far. The spare 2
  // pixels keep each layer inside the canvas, as sharp refuses larger ones.
  const canvas = { width: Math.ceil(width * unit) + 2, height: Math.ceil(height * unit) + 2 };
  const worn = await sharp({ create: { ...canvas, channels: 4, background: '#0000' } })
    .composite(layers)
    .png()
    .toBuffer();
  // Finds the area that is really drawn on. The trim offsets are negative, hence the minus signs
  // below: an offset of -55 means 55 / 110 = 0.5 units in from the left edge.
  const { info } = await sharp(worn).trim({ threshold: 60 }).toBuffer({ resolveWithObject: true });
  // Includes some of the face below the effect, to show how it is worn.
  const from = { x: -(info.trimOffsetLeft ?? 0) / unit + left, y: -(info.trimOffsetTop ?? 0) / unit + top };
  const [wide, tall] = [info.width / unit, info.height / unit];
  // For effects in front of the eyes, includes the whole head.
  const bottom = Math.max(from.y + tall + 0.2, from.y > -1 ? 1.7 : 0.5);
  // Makes room for the top of the hair at -2. This has to follow the line for the bottom, which
  // still needs the effect's own upper edge.
  from.y = Math.min(from.y, -2.1);
  // Takes whichever is larger, the height needed or the height that fits the width in the tile's
  // proportions. An effect 3 units wide needs 3 * 174 / 195, about 2.68, plus the margin.
  const high = Math.max(bottom - from.y, (wide * tile.height) / tile.width) + 0.1;
  const across = (high * tile.width) / tile.height;
  const view = { x: from.x + wide / 2 - across / 2, y: from.y - 0.05 };
  const scale = tile.height / high;
  // The canvas has 110 pixels per unit and the tile has scale pixels per unit, so their ratio is
  // the resize factor.
  const overlay = sharp(worn).resize(Math.round(canvas.width * (scale / unit)));
  // The overlay can stick out of the tile. A ground of three by three tiles gives it space on all
  // sides, and the middle one is cut out afterwards.
  const room = { width: tile.width * 3, height: tile.height * 3 };
  const at = {
    left: tile.width + Math.round((left - view.x) * scale),
    top: tile.height + Math.round((top - view.y) * scale),
  };
  const all = await sharp({ create: { ...room, channels: 4, background: '#0000' } })
    .composite([
      { input: Buffer.from(face(view, across, high)), left: tile.width, top: tile.height },
      { input: await overlay.png().toBuffer(), ...at },
    ])
    .png()
    .toBuffer();
  // A separate pipeline, because sharp would cut before compositing if both were in the same one.
  await sharp(all)
    .extract({ left: tile.width, top: tile.height, ...tile })
    .webp({ quality: 84, alphaQuality: 90, effort: 6 })
    .toFile(`${folder}tile.webp`);
}

/** A neutral face that fades out at the lower edge. */
const face = (from: { x: number; y: number }, width: number, height: number) => {
  // The gradient uses the units of the drawing, so skin and hair fade over the same lowest 30% of
  // the view whatever their own outlines are.
  const fading = (id: string, color: string) => `
    <linearGradient id="${id}" gradientUnits="userSpaceOnUse" x1="0" x2="0" y1="${from.y + height * 0.7}" y2="${from.y + height}">
      <stop stop-color="${color}"/><stop offset="1" stop-color="${color}" stop-opacity="0"/>
    </linearGradient>`;
  // The view box uses the same units and origin as the boxes of the parts, which is what lines the
  // face up with the effect.
  return `
  <svg xmlns="http://www.w3.org/2000/svg" width="${tile.width}" height="${tile.height}" viewBox="${from.x} ${from.y} ${width} ${height}">
    ${fading('skin', '#d9c8ee')}${fading('hair', '#6d57a3')}
    <path fill="url(#hair)" d="M0-2C.95-2 1.42-1.3 1.42-.4 1.42.6 1.62 1.2 1.5 2H-1.5C-1.62 1.2-1.42.6-1.42-.4-1.42-1.3-.95-2 0-2z"/>
    <path fill="url(#skin)" d="M0-1.7C.75-1.7 1.1-1.1 1.08-.25 1.08 1 .55 1.7 0 1.7S-1.08 1-1.08-.25C-1.1-1.1-.75-1.7 0-1.7z"/>
    <path fill="url(#hair)" d="M.12-1.86C1-1.9 1.3-1.1 1.2 0 .95-.5.5-.8.12-1.3-.2-.8-.8-.5-1.2 0-1.3-1.1-.9-1.9.12-1.86z"/>
    <path fill="none" stroke="#4c3b74" stroke-width=".09" stroke-linecap="round" d="M-.7.05q.2.16.4 0M.3.05q.2.16.4 0"/>
  </svg>`;
};

/**
 * The page looks the model up by the name of the picture, so the keys exported by an effect module
 * must equal the names in effect_art.ts. The part itself is copied into the page and has to be
 * plain data.
 */
const photograph = (page: Page, source: string, part: EffectPart, degrees: number, t: number, fine = 3) =>
  page.evaluate(
    async ([source, part, degrees, t, fine]) => {
      const [{ default: pictures }, { photographWorn }] = await Promise.all([
        import(source),
        import('/tools/art/studio/worn.ts' as string),
      ]);
      return photographWorn(pictures[part.picture], part, degrees, t, fine);
    },
    [source, part, degrees, t, fine] as const,
  );

async function pack(picture: Sharp, to: string, glows = false): Promise<void> {
  // Two steps, because sharp flattens before it composites.
  const whole = sharp(await picture.png({ compressionLevel: 1 }).toBuffer());
  // Glowing pictures are shown by adding light to what is below, so black already counts as empty
  // and alpha can go.
  const file = await (glows ? whole.removeAlpha() : whole)
    .webp({ quality: 82, alphaQuality: 88, effort: 5 })
    .toBuffer();
  writeFileSync(to, file);
  console.log(`${to.split('/').slice(-2).join('/')}: ${Math.round(file.length / 1000)} KB`);
}
