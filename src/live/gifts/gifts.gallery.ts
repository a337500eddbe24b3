import { galleryPiece } from '../../toolkit/gallery.tsx';

// The gallery is a page of the development server: it may look where the local back-end keeps its files.
const files = import.meta.glob<string>('/backend/lives/gifts/**/*.{webp,mp3}', {
  eager: true,
  query: '?url',
  import: 'default',
});

for (const [path, picture] of Object.entries(files)) {
  const name = /stills\/(\w+)\.webp$/.exec(path)?.[1];
  if (!name) continue;
  const film = files[`/backend/lives/gifts/${name}.webp`];
  const sound = files[`/backend/lives/gifts/${name}.mp3`];
  galleryPiece(`gift ${name}`, { picture, film, sound, sizes: [36, 56, 200] });
}
