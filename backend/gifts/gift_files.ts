import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { MediaFiles } from '../http/media_files.ts';

const folder = fileURLToPath(new URL('./art/', import.meta.url));

/** Files of the gifts, by the hash of their content. */
const assets = new Map<string, { type: string; body: Buffer }>();

/** The addresses of a gift's files. A gift without files is shown with its symbol. */
export function giftFiles(id: string) {
  const svga = asset(`${id}.svga`, 'application/octet-stream');
  const webp = asset(`${id}.webp`, 'image/webp');
  const sound = asset(`${id}.mp3`, 'audio/mpeg');
  return {
    thumbnailUrl: existsSync(`${folder}stills/${id}.webp`) ? `/media/gifts/${id}.webp` : null,
    animation: svga ? { format: 'svga', url: svga } : webp ? { format: 'webp', url: webp } : {},
    animationVariants: svga && webp ? { webp: { format: 'webp', url: webp } } : {},
    audio: sound ? { url: sound, mimeType: 'audio/mpeg' } : {},
  };
}

export function serveGiftFiles(media: MediaFiles): void {
  media.on('/api/v1/gift-assets/:hash', ({ hash }) => assets.get(hash!));
  media.on('/media/gifts/:id.webp', ({ id }) => {
    const file = `${folder}stills/${id}.webp`;
    return /^\w+$/.test(id!) && existsSync(file) ? { type: 'image/webp', body: readFileSync(file) } : undefined;
  });
}

function asset(name: string, type: string): string | undefined {
  if (!existsSync(folder + name)) return undefined;
  const body = readFileSync(folder + name);
  const hash = createHash('sha256').update(body).digest('hex');
  assets.set(hash, { type, body });
  return `/api/v1/gift-assets/${hash}`;
}
