import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { MediaFiles } from '../media_files.ts';

const folder = fileURLToPath(new URL('./art/', import.meta.url));

/** What a frame says of its picture, and of its animation if it moves. */
export function frameFiles(id: string) {
  const animated = existsSync(`${folder}${id}.svga`);
  const animationUrl = animated ? `/assets/frames/${id}.svga` : null;
  return { imageUrl: `/assets/frames/${id}.png`, animated, animationUrl, animationPreviewUrl: animationUrl };
}

export function serveFrameFiles(media: MediaFiles): void {
  const serve = (format: string, type: string) =>
    media.on(`/assets/frames/:id.${format}`, ({ id }) => {
      const file = `${folder}${id}.${format}`;
      return /^[a-z-]+$/.test(id!) && existsSync(file) ? { type, body: readFileSync(file) } : undefined;
    });
  serve('png', 'image/png');
  serve('svga', 'application/octet-stream');
}
