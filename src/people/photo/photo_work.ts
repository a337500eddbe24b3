import type { PhotoType } from './photo_header.ts';
import type { PhotoAnswer } from './photo_work.worker.ts';
// Part of the code that calls it: a phone whose connection has just gone can still open a photo.
import PhotoWorker from './photo_work.worker.ts?worker&inline';

export interface Decoding {
  bytes: Uint8Array<ArrayBuffer>;
  type: PhotoType;
  /** The size wanted, of the upright photo and in its proportions. */
  width: number;
  height: number;
  /** As EXIF counts, from 1 (upright) to 8. */
  orientation: number;
}

export interface Encoding {
  picture: ImageBitmap;
  /** The sides of the result. */
  side: number;
}

/*
 * Photos are handled in a thread of their own: fifty megapixels take seconds, and the page must not stand still.
 */

export function decodePhoto(decoding: Decoding): Promise<ImageBitmap> {
  return inWorker(decoding);
}

/** Scales a square picture and gives it as a PNG. The picture is used up. */
export function encodeSquare(encoding: Encoding): Promise<Uint8Array<ArrayBuffer>> {
  return inWorker(encoding, encoding.picture);
}

function inWorker<T extends PhotoAnswer['result']>(work: Decoding | Encoding, ...transfer: Transferable[]): Promise<T> {
  const worker = new PhotoWorker();
  const done = new Promise<T>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<PhotoAnswer>) =>
      data.result ? resolve(data.result as T) : reject(new Error(data.failure));
    worker.onerror = (event) => reject(new Error(event.message));
    worker.postMessage(work, transfer);
  });
  return done.finally(() => worker.terminate());
}
