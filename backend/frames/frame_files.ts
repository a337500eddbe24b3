import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { MediaFiles } from '../http/media_files.ts';

const folder = fileURLToPath(new URL('./art/', import.meta.url));

/** What a frame says of its picture, and of its animation if it moves. */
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
  // Apps know the pictures as PNG; WebP shows the same in a third of the bytes, and every browser reads it.
  serve('png', 'webp', 'image/webp');
  serve('svga', 'svga', 'application/octet-stream');
}
