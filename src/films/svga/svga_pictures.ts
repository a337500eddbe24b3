import { refuse } from '../gifts/gift_refusal.ts';
import type { SvgaMovie } from './svga_movie.ts';

const limits = { side: 2_048, memory: 64 * 1024 * 1024 };

const pngHead = [137, 80, 78, 71, 13, 10, 26, 10];
/** The length and name of the chunk that contains the size. */
const sizeChunk = [0, 0, 0, 13, 73, 72, 68, 82];

export interface SvgaPicture {
  readonly image: ImageBitmap;
  /** A single transparent pixel. Authors use it as a placeholder for pictures that apps insert. */
  readonly isPlaceholder: boolean;
}

/** Decodes the pictures of a movie. Throws beforehand if all together would take too much memory. */
export async function decodePictures({ files, sounds }: SvgaMovie): Promise<Map<string, SvgaPicture>> {
  const pictures = [...files].filter(([key]) => !sounds.has(key));
  let memory = 0;
  const sizes = pictures.map(([, bytes]) => {
    const size = readPngSize(bytes);
    memory += size.width * size.height * 4;
    if (memory > limits.memory) refuse('pictureMemory');
    return size;
  });
  const decoded = pictures.map(async ([key, bytes], index) => {
    const image = await createImageBitmap(new Blob([bytes], { type: 'image/png' }));
    const { width, height } = sizes[index]!;
    if (image.width !== width || image.height !== height) refuse('pngContent');
    return [key, { image, isPlaceholder: width * height === 1 && isClear(image) }] as const;
  });
  return new Map(await Promise.all(decoded));
}

function readPngSize(bytes: Uint8Array): { width: number; height: number } {
  if (bytes.length < 33 || !startsWith(bytes, pngHead)) refuse('notPng');
  if (!startsWith(bytes.subarray(8), sizeChunk)) refuse('pngHeader');
  const view = new DataView(bytes.buffer, bytes.byteOffset);
  const size = { width: view.getUint32(16), height: view.getUint32(20) };
  const isWithin = (side: number) => side >= 1 && side <= limits.side;
  if (!isWithin(size.width) || !isWithin(size.height)) refuse('pngSize');
  return size;
}

function startsWith(bytes: Uint8Array, head: readonly number[]): boolean {
  return head.every((byte, index) => bytes[index] === byte);
}

function isClear(image: ImageBitmap): boolean {
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.drawImage(image, 0, 0);
  return context.getImageData(0, 0, 1, 1).data[3] === 0;
}
