import type { Decoding, Encoding } from './photo_work.ts';

export interface PhotoResult {
  result?: ImageBitmap | Uint8Array<ArrayBuffer>;
  failure?: string;
}

self.onmessage = async ({ data }: MessageEvent<Decoding | Encoding>) => {
  try {
    const result = 'picture' in data ? await encode(data) : await decode(data);
    post({ result }, result instanceof ImageBitmap ? result : result.buffer);
  } catch (error) {
    post({ failure: String(error) });
  }
};

function post(message: PhotoResult, ...transfer: Transferable[]): void {
  self.postMessage(message, { transfer });
}

/**
 * Whether `ImageDecoder` is available and applies the orientation. It can decode a JPEG at an eighth, two eighths… of
 * its size, which saves most of the time and memory. Browsers offer it only in secure contexts.
 */
const decodesSmaller = 'ImageDecoder' in self && 'rotation' in VideoFrame.prototype;

function decode(photo: Decoding): Promise<ImageBitmap> {
  if (photo.type === 'image/jpeg' && decodesSmaller) return decodeJpeg(photo);
  // For other photos the browser applies the orientation itself.
  if (photo.type === 'image/webp' && photo.orientation > 1) return decodeTurned(photo);
  return resized(photo, photo.width, photo.height);
}

async function decodeJpeg({ bytes, type, width, height, orientation }: Decoding): Promise<ImageBitmap> {
  const [storedWidth, storedHeight] = orientation < 5 ? [width, height] : [height, width];
  const decoder = new ImageDecoder({
    type,
    data: bytes,
    // The decoder rounds the size down by up to an eighth of the original, so twice the size leaves enough pixels.
    desiredWidth: storedWidth * 2,
    desiredHeight: storedHeight * 2,
  });
  try {
    const { image } = await decoder.decode();
    const canvas = paint(width, height, (context) => context.drawImage(image, 0, 0, width, height));
    image.close();
    return canvas.transferToImageBitmap();
  } finally {
    decoder.close();
  }
}

type Direction = [x: number, y: number];

/** For each EXIF orientation: the directions of the stored photo's right and lower side in the upright photo. */
const turns: Record<number, [right: Direction, down: Direction]> = {
  2: [
    [-1, 0],
    [0, 1],
  ],
  3: [
    [-1, 0],
    [0, -1],
  ],
  4: [
    [1, 0],
    [0, -1],
  ],
  5: [
    [0, 1],
    [1, 0],
  ],
  6: [
    [0, 1],
    [-1, 0],
  ],
  7: [
    [0, -1],
    [-1, 0],
  ],
  8: [
    [0, -1],
    [1, 0],
  ],
};

async function decodeTurned(photo: Decoding): Promise<ImageBitmap> {
  const { width, height, orientation } = photo;
  const [storedWidth, storedHeight] = orientation < 5 ? [width, height] : [height, width];
  const stored = await resized(photo, storedWidth, storedHeight);
  const [right, down] = turns[orientation]!;
  const canvas = paint(width, height, (context) => {
    context.setTransform(...right, ...down, width / 2, height / 2);
    context.drawImage(stored, -storedWidth / 2, -storedHeight / 2);
  });
  stored.close();
  return canvas.transferToImageBitmap();
}

function resized({ bytes, type }: Decoding, width: number, height: number): Promise<ImageBitmap> {
  const file = new Blob([bytes], { type });
  return createImageBitmap(file, { resizeWidth: width, resizeHeight: height, resizeQuality: 'high' });
}

async function encode({ picture, side }: Encoding): Promise<Uint8Array<ArrayBuffer>> {
  const canvas = paint(side, side, (context) => context.drawImage(picture, 0, 0, side, side));
  const file = await canvas.convertToBlob({ type: 'image/png' });
  return new Uint8Array(await file.arrayBuffer());
}

function paint(
  width: number,
  height: number,
  draw: (context: OffscreenCanvasRenderingContext2D) => void,
): OffscreenCanvas {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  draw(context);
  return canvas;
}
