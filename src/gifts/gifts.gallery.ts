import { galleryPiece } from '../toolkit/gallery.tsx';

// The gallery only exists on the development server, so it may import the back-end's files.
const files = import.meta.glob<string>('/backend/gifts/art/**/*.{webp,svga,mp3}', {
  eager: true,
  query: '?url',
  import: 'default',
});

/** Sorted by price, so that one can compare how impressive the gifts look. Gifts missing from this list come first. */
const byPrice =
  'clover spark coffee rose kiss ball meteor bear microphone heart trophy crown ring mask butterflies balloon phoenix galaxy castle rocket'.split(
    ' ',
  );
const firstFullscreen = byPrice.indexOf('butterflies');

const names = Object.keys(files).flatMap((path) => /stills\/(\w+)\.webp$/.exec(path)?.[1] ?? []);
for (const name of names.sort((a, b) => byPrice.indexOf(a) - byPrice.indexOf(b))) {
  const file = (path: string) => files[`/backend/gifts/art/${path}`];
  const address = file(`${name}.svga`) ?? file(`${name}.webp`);
  const isFullscreen = byPrice.indexOf(name) >= firstFullscreen;
  const size = isFullscreen ? { width: 390, height: 844 } : { width: 240, height: 240 };
  galleryPiece(`gift ${name}`, {
    picture: file(`stills/${name}.webp`)!,
    sizes: [22, 36, 56, 96],
    film: address ? { address, ...size, fit: isFullscreen ? 'cover' : 'trim' } : undefined,
    sound: file(`${name}.mp3`),
  });
}
