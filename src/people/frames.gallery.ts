import { galleryPiece } from '../toolkit/gallery.tsx';

const files = import.meta.glob<string>('/backend/frames/art/*.png', { eager: true, query: '?url', import: 'default' });

for (const [path, picture] of Object.entries(files)) {
  galleryPiece(`frame ${path.split('/').at(-1)!.replace('.png', '')}`, { picture, sizes: [36, 56, 146] });
}
