import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { MediaFiles } from '../http/media_files.ts';

const folder = fileURLToPath(new URL('./art/', import.meta.url));

/** The addresses of a frame's picture and of its animation, if it has one. */
export function frameFiles(id: string) {
  const animated = existsSync(`${folder}${id}.svga`);
  const animationUrl = animated ? `/assets/frames/${id}.svga` : null;
  return { imageUrl: `/assets/frames/${id}.png`, animated, animationUrl, animationPreviewUrl: animationUrl };
}

export function serveFrameFiles(media: MediaFiles): void {
  const serve = (address: string, format: string, type: string) =>
    media.on(`/assets/frames/:id.${address}`, ({ id }) => {
      const file = `${folder}${id}.${format}`;
      return /^[a-z-]+$/.test(id!) && existsSync(file) ? { type, body: readFileSync(file) } : undefined;
    });
  // Apps request PNG files, but get WebP, which takes a third of the size and which all browsers support.
  serve('png', 'webp', 'image/webp');
  serve('svga', 'svga', 'application/octet-stream');
}
