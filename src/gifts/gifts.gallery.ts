import { galleryPiece } from '../toolkit/gallery.tsx';

// The gallery is a page of the development server: it may look where the local back-end keeps its files.
const files = import.meta.glob<string>('/backend/gifts/art/**/*.{webp,svga,mp3}', {
  eager: true,
  query: '?url',
  import: 'default',
});

/** From the cheapest to the dearest: one must see at once what costs more. A gift that is missing here comes first. */
const byPrice =
  'clover spark coffee rose kiss ball meteor bear microphone heart trophy crown ring mask butterflies balloon phoenix galaxy castle rocket'.split(
    ' ',
  );
const firstOnWholeScreen = byPrice.indexOf('butterflies');

const names = Object.keys(files).flatMap((path) => /stills\/(\w+)\.webp$/.exec(path)?.[1] ?? []);
for (const name of names.sort((a, b) => byPrice.indexOf(a) - byPrice.indexOf(b))) {
  const file = (path: string) => files[`/backend/gifts/art/${path}`];
  const address = file(`${name}.svga`) ?? file(`${name}.webp`);
  const box =
    byPrice.indexOf(name) < firstOnWholeScreen ? { width: 240, height: 240 } : { width: 390, height: 844, whole: true };
  galleryPiece(`gift ${name}`, {
    picture: file(`stills/${name}.webp`)!,
    sizes: [22, 36, 56, 96],
    film: address ? { address, ...box } : undefined,
    sound: file(`${name}.mp3`),
  });
}
