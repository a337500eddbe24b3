// Draws the app's logo in all sizes, the "G" of the Google button, and the portrait of anonymous users.
//
//   npx tsx tools/make_icons.ts
import { writeFile } from 'node:fs/promises';
import { withDrawingPage } from './drawing_page.ts';
import { ffmpeg } from './ffmpeg.ts';

const folder = new URL('../public/assets/orvik/', import.meta.url);

/** Launchers crop maskable icons to their own shape, so the logo must stay within four fifths of the size. */
const icons = [
  { file: 'orvik-icon.png', size: 512, drawing: 'mark', scale: 1 },
  { file: 'icon-512.png', size: 512, drawing: 'mark', scale: 1 },
  { file: 'icon-192.png', size: 192, drawing: 'mark', scale: 1 },
  { file: 'icon-100.png', size: 100, drawing: 'mark', scale: 1 },
  { file: 'icon-maskable-512.png', size: 512, drawing: 'mark', scale: 0.8 },
  { file: 'google-g.png', size: 80, drawing: 'google', scale: 1 },
  { file: 'rankings/hidden_rank_portrait.png', size: 256, drawing: 'hidden', scale: 1 },
];

await withDrawingPage(async (page) => {
  for (const { file, ...icon } of icons) {
    const png = await page.evaluate(
      async ({ icon: { size, drawing, scale }, paths }) => {
        const [{ drawBackground, drawMark }, { drawGoogleG }, { drawHiddenPortrait }] = await Promise.all(
          paths.map((path) => import(path)),
        );
        // Browsers add noise to gradients, which makes PNG files large. Drawing at four times the size averages it out.
        const canvas = new OffscreenCanvas(size * 4, size * 4);
        const context = canvas.getContext('2d')!;
        context.scale(size * 4, size * 4);
        if (drawing === 'google') drawGoogleG(context);
        else if (drawing === 'hidden') drawHiddenPortrait(context);
        else {
          drawBackground(context);
          drawMark(context, { scale });
        }
        const small = document.createElement('canvas');
        small.width = small.height = size;
        const result = small.getContext('2d')!;
        result.imageSmoothingQuality = 'high';
        result.drawImage(canvas, 0, 0, size, size);
        return small.toDataURL('image/png').split(',')[1]!;
      },
      { icon, paths: ['/tools/app_icon.ts', '/tools/google_mark.ts', '/tools/hidden_portrait.ts'] },
    );
    const image = Buffer.from(png, 'base64');
    await writeFile(new URL(file, folder), icon.drawing === 'mark' ? await withFewColours(image) : image);
  }
});

/** 256 colours with dithering: a quarter of the size without a visible difference. */
function withFewColours(png: Uint8Array): Promise<Uint8Array> {
  const filter = 'split[a][b];[a]palettegen=max_colors=256[colours];[b][colours]paletteuse=dither=sierra2_4a';
  return ffmpeg(
    ['-f', 'png_pipe', '-i', '-', '-vf', filter, '-pred', 'mixed', '-f', 'image2pipe', '-c:v', 'png', '-'],
    png,
  );
}
