import { connectionFailure } from '../../data/api_failure.ts';
import { withTimeout } from '../../device/timeout.ts';
import { SerialQueue } from '../../toolkit/serial_queue.ts';
import { GiftAssetLoader } from '../gifts/gift_files.ts';
import type { FilmAnswer, FilmOrder } from './film_worker.ts';
import { shareFilm, type TakenFilm } from './shared_films.ts';

const fileLimit = 4 * 1024 * 1024;
/** Few sizes, so that pictures of nearly the same size share a film. */
const sides = [96, 160, 256, 384];
const makingTime = 20_000;

/** Fetches the animations of frames, and nothing else. */
export class FrameLoader extends GiftAssetLoader {
  protected override assetUrl(url: string): string {
    const address = this.ownAddress(url, /^\/assets\/frames\/[a-z0-9-]+\.svga$/);
    if (address === undefined) throw connectionFailure('Moldura inválida.');
    return address;
  }
}

/** One is made at a time: a page full of frames leaves processors for everything else. */
const making = new SerialQueue();

/** The film of a frame for a picture of so many pixels. All who show it share one. */
export function takeFilm(apiBase: string, url: string, pixels: number): TakenFilm {
  const side = sides.find((side) => side >= pixels) ?? sides.at(-1)!;
  const name = `${apiBase} ${url} ${side}`;
  return shareFilm(name, (signal) => makeFilm(apiBase, url, side, signal));
}

async function makeFilm(apiBase: string, url: string, pixels: number, signal: AbortSignal): Promise<Blob> {
  const loader = new FrameLoader(apiBase);
  try {
    const bytes = await loader.bytes(url, { limit: fileLimit, signal });
    return await making.run(() => makeInWorker({ bytes, pixels }, signal));
  } finally {
    loader.dispose();
  }
}

/** In one of its own, which gives back all that it took. */
function makeInWorker(order: FilmOrder, signal: AbortSignal): Promise<Blob> {
  signal.throwIfAborted();
  const worker = new Worker(new URL('./film_worker.ts', import.meta.url), { type: 'module' });
  const answer = new Promise<Blob>((resolve, reject) => {
    const refuse = () => reject(connectionFailure('Moldura inválida.'));
    worker.onmessage = ({ data }: MessageEvent<FilmAnswer>) => (data ? resolve(data) : refuse());
    worker.onerror = refuse;
    signal.addEventListener('abort', () => reject(signal.reason));
  });
  worker.postMessage(order);
  return withTimeout(answer, makingTime).finally(() => worker.terminate());
}
