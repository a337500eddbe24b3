import { readFileSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

/** The app has its own pictures of these gifts, for when the back-end sends none. */
const packedAs: Record<string, string> = {
  spark: 'spark',
  rose: 'rose',
  meteor: 'comet',
  heart: 'heart',
  crown: 'crown',
};

const stills = new URL('../../backend/gifts/art/stills/', import.meta.url);
const packed = new URL('../../public/assets/orvik/gifts/', import.meta.url);

/** The app requests SVG files, so the rendered picture is embedded in one. */
export function packGift(gift: string): void {
  const name = Object.hasOwn(packedAs, gift) && packedAs[gift];
  if (!name) return;
  const picture = readFileSync(new URL(`${gift}.webp`, stills)).toString('base64');
  writeFileSync(
    fileURLToPath(new URL(`${name}.svg`, packed)),
    `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256" viewBox="0 0 256 256"><image width="256" height="256" href="data:image/webp;base64,${picture}"/></svg>\n`,
  );
}
