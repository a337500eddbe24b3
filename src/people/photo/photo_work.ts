import type { PhotoType } from './photo_header.ts';
import type { PhotoResult } from './photo_work.worker.ts';
// Inlined, so that a photo can still be opened after the connection was lost.
import PhotoWorker from './photo_work.worker.ts?worker&inline';

export interface Decoding {
  bytes: Uint8Array<ArrayBuffer>;
  type: PhotoType;
  /** The size of the result, after applying the orientation. */
  width: number;
  height: number;
  /** The EXIF orientation, from 1 (upright) to 8. */
  orientation: number;
}

export interface Encoding {
  picture: ImageBitmap;
  /** Width and height of the result. */
  side: number;
}

/* Photos are processed in a worker, because 50 megapixels take seconds and would block the page. */

export function decodePhoto(decoding: Decoding): Promise<ImageBitmap> {
  return inWorker(decoding);
}

/** Scales a square picture and encodes it as PNG. `picture` is transferred and can't be used afterwards. */
export function encodeSquare(encoding: Encoding): Promise<Uint8Array<ArrayBuffer>> {
  return inWorker(encoding, encoding.picture);
}

function inWorker<T extends PhotoResult['result']>(work: Decoding | Encoding, ...transfer: Transferable[]): Promise<T> {
  const worker = new PhotoWorker();
  const done = new Promise<T>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<PhotoResult>) =>
      data.result ? resolve(data.result as T) : reject(new Error(data.failure));
    worker.onerror = (event) => reject(new Error(event.message));
    worker.postMessage(work, transfer);
  });
  return done.finally(() => worker.terminate());
}
