// Draws the portrait of people who hide.
//   npx tsx tools/make_hidden_portrait.ts
import { mkdir, writeFile } from 'node:fs/promises';
import { withDrawingPage } from './drawing_page.ts';

const size = 256;
const folder = new URL('../public/assets/orvik/rankings/', import.meta.url);

await withDrawingPage(async (page) => {
  const png = await page.evaluate(
    async ({ size, path }) => {
      const { drawHiddenPortrait } = await import(path);
      // Drawn larger, so that the noise of the browser's gradients, which a PNG keeps dearly, averages out.
      const large = new OffscreenCanvas(size * 4, size * 4);
      const context = large.getContext('2d')!;
      context.scale(size * 4, size * 4);
      drawHiddenPortrait(context);
      const canvas = document.createElement('canvas');
      canvas.width = canvas.height = size;
      const result = canvas.getContext('2d')!;
      result.imageSmoothingQuality = 'high';
      result.drawImage(large, 0, 0, size, size);
      return canvas.toDataURL('image/png').split(',')[1]!;
    },
    { size, path: '/tools/hidden_portrait.ts' },
  );
  await mkdir(folder, { recursive: true });
  await writeFile(new URL('hidden_rank_portrait.png', folder), Buffer.from(png, 'base64'));
});
