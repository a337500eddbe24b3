import { expect, test } from 'vitest';
import { decodeProfileCropImage, profileImageDataUrl, readProfileImage } from './accepted_photos.ts';
import type { PhotoType } from './photo_header.ts';

const largest = 12 * 1024 * 1024;

/** A file without pixel data, for tests that only read the header. */
function pngHeader(width: number, height: number): Blob {
  const bytes = new Uint8Array(70);
  const view = new DataView(bytes.buffer);
  const chunk = (at: number, length: number, type: string) => {
    view.setUint32(at, length);
    bytes.set(new TextEncoder().encode(type), at + 4);
  };
  bytes.set([137, 80, 78, 71, 13, 10, 26, 10]);
  chunk(8, 13, 'IHDR');
  view.setUint32(16, width);
  view.setUint32(20, height);
  bytes.set([8, 6], 24);
  chunk(33, 1, 'IDAT');
  chunk(46, 0, 'IEND');
  return new Blob([bytes.subarray(0, 58)]);
}

test.each<[what: string, file: Blob, refusal: string | undefined]>([
  ['the largest photo', pngHeader(10_000, 5000), undefined],
  [
    'a photo with one row too many',
    pngHeader(10_000, 5001),
    'Esta foto tem resolução muito alta. Escolha uma imagem de até 50 megapixels.',
  ],
  ['a file that is too large', new Blob([new Uint8Array(largest + 1)]), 'Escolha uma foto de até 12 MB.'],
  [
    'a file of the maximum size that is no photo',
    new Blob([new Uint8Array(largest)]),
    'Escolha uma foto em JPG, PNG ou WebP.',
  ],
  ['a truncated photo', pngHeader(10, 10).slice(0, 50), 'Não foi possível abrir esta foto. Escolha outra imagem.'],
])('%s', async (_, file, refusal) => {
  const reading = readProfileImage(file);
  if (refusal) await expect(reading).rejects.toThrow(refusal);
  else expect((await reading).mimeType).toBe('image/png');
});

/** Before the rotation: red and green above, blue and white below. */
async function cornersPhoto(type: PhotoType, width: number, height: number): Promise<Uint8Array<ArrayBuffer>> {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  for (const [index, color] of ['#f00', '#0f0', '#00f', '#fff'].entries()) {
    context.fillStyle = color;
    context.fillRect((index % 2) * (width / 2), index < 2 ? 0 : height / 2, width / 2, height / 2);
  }
  return new Uint8Array(await (await canvas.convertToBlob({ type, quality: 0.9 })).arrayBuffer());
}

function cornersOf(picture: ImageBitmap): string {
  const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d', { willReadFrequently: true })!;
  context.drawImage(picture, 0, 0);
  const corners = [0.2, 0.8].flatMap((y) =>
    [0.2, 0.8].map((x) => {
      const [red, green, blue] = context.getImageData(x * picture.width, y * picture.height, 1, 1).data;
      if (red! > 200) return green! > 200 ? 'white' : 'red';
      return green! > blue! ? 'green' : 'blue';
    }),
  );
  return corners.join(' ');
}

const text = (letters: string) => [...letters].map((letter) => letter.charCodeAt(0));
const exif = (orientation: number) =>
  text('MM').concat([0, 42, 0, 0, 0, 8, 0, 1, 0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0]);

function checkValue(bytes: number[]): number {
  let value = ~0;
  for (const byte of bytes) {
    value ^= byte;
    for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1;
  }
  return ~value >>> 0;
}

/** Writes the EXIF orientation into the file. */
const turn: Record<PhotoType, (photo: Uint8Array<ArrayBuffer>, orientation: number) => Blob> = {
  'image/jpeg': (photo, orientation) => {
    const entry = [...text('Exif'), 0, 0, ...exif(orientation)];
    return new Blob([photo.slice(0, 2), Uint8Array.from([0xff, 0xe1, 0, entry.length + 2, ...entry]), photo.slice(2)]);
  },
  'image/png': (photo, orientation) => {
    const entry = [...text('eXIf'), ...exif(orientation)];
    const chunk = new DataView(new ArrayBuffer(entry.length + 8));
    chunk.setUint32(0, entry.length - 4);
    new Uint8Array(chunk.buffer).set(entry, 4);
    chunk.setUint32(entry.length + 4, checkValue(entry));
    return new Blob([photo.slice(0, 33), chunk, photo.slice(33)]);
  },
  'image/webp': (photo, orientation) => {
    const entry = exif(orientation);
    new DataView(photo.buffer).setUint32(4, photo.length + entry.length, true);
    photo[20]! |= 0x08;
    return new Blob([photo, Uint8Array.from([...text('EXIF'), entry.length, 0, 0, 0, ...entry])]);
  },
};

const upright = [
  'red green blue white',
  'green red white blue',
  'white blue green red',
  'blue white red green',
  'red blue green white',
  'blue red white green',
  'white green blue red',
  'green white red blue',
];

test.each<[PhotoType, number]>([
  ['image/jpeg', 2100],
  // Large enough to be decoded at half its size.
  ['image/jpeg', 4200],
  ['image/png', 2100],
  ['image/webp', 2100],
])('decodes %s photos with a width of %i upright', async (type, width) => {
  const photo = await cornersPhoto(type, width, width / 4);
  const seen = await Promise.all(
    upright.map(async (_, index) => {
      const picture = await decodeProfileCropImage(await readProfileImage(turn[type](photo.slice(), index + 1)));
      return `${cornersOf(picture)} ${picture.width}x${picture.height}`;
    }),
  );
  expect(seen).toEqual(upright.map((corners, index) => `${corners} ${index < 4 ? '2048x512' : '512x2048'}`));
});

test('a small photo keeps its size', async () => {
  const photo = { bytes: await cornersPhoto('image/jpeg', 1000, 801), mimeType: 'image/jpeg' } as const;
  const { width, height } = await decodeProfileCropImage(photo);
  expect([width, height]).toEqual([1000, 801]);
});

test('converts a photo to a data URL', async () => {
  const url = await profileImageDataUrl({ bytes: Uint8Array.of(255, 216), mimeType: 'image/jpeg' });
  expect(url).toBe('data:image/jpeg;base64,/9g=');
});
