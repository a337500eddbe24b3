import { galleryPiece } from '../toolkit/gallery.tsx';

const files = import.meta.glob<string>('/backend/frames/art/*', { eager: true, query: '?url', import: 'default' });

for (const [path, picture] of Object.entries(files)) {
  if (!path.endsWith('.webp')) continue;
  const address = files[path.replace('.webp', '.svga')];
  galleryPiece(`frame ${path.split('/').at(-1)!.replace('.webp', '')}`, {
    picture,
    sizes: [38, 64, 72, 158],
    film: address ? { address, width: 158, height: 158, fit: 'cover', loops: true } : undefined,
  });
}
