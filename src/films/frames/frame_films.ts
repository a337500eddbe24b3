import { connectionFailure } from '../../data/api_failure.ts';
import { withTimeout } from '../../device/timeout.ts';
import { SerialQueue } from '../../toolkit/serial_queue.ts';
import { download, ownAddress } from '../gifts/gift_files.ts';
import type { FilmOrder, FilmResult } from './film_worker.ts';
import { shareFilm, type TakenFilm } from './shared_films.ts';

const filePath = /^\/assets\/frames\/[a-z0-9-]+\.svga$/;
const maxFileSize = 4 * 1024 * 1024;
/** Only a few sizes, so that pictures of almost the same size share a film. */
const sides = [96, 160, 256, 384];
const renderTimeout = 20_000;

/** Films are made one at a time, so that a page full of frames leaves processor time for everything else. */
const renderQueue = new SerialQueue();

/**
 * Returns the film of a frame for a picture of this size in device pixels. Pictures of the same frame share one film.
 */
export function takeFilm(apiBase: string, url: string, pixels: number): TakenFilm {
  const side = sides.find((side) => side >= pixels) ?? sides.at(-1)!;
  const name = `${apiBase} ${url} ${side}`;
  return shareFilm(name, (signal) => makeFilm(apiBase, url, side, signal));
}

async function makeFilm(apiBase: string, url: string, pixels: number, signal: AbortSignal): Promise<Blob> {
  const address = ownAddress(apiBase, url, filePath);
  if (address === undefined) throw connectionFailure('Moldura inválida.');
  const bytes = await download(address, maxFileSize, signal);
  return renderQueue.run(() => makeInWorker({ bytes, pixels }, signal));
}

/** Each film gets its own worker, because terminating it frees all its memory. */
function makeInWorker(order: FilmOrder, signal: AbortSignal): Promise<Blob> {
  signal.throwIfAborted();
  const worker = new Worker(new URL('./film_worker.ts', import.meta.url), { type: 'module' });
  const film = new Promise<Blob>((resolve, reject) => {
    const refuse = () => reject(connectionFailure('Moldura inválida.'));
    worker.onmessage = ({ data }: MessageEvent<FilmResult>) => (data ? resolve(data) : refuse());
    worker.onerror = refuse;
    signal.addEventListener('abort', () => reject(signal.reason));
  });
  worker.postMessage(order);
  return withTimeout(film, renderTimeout).finally(() => worker.terminate());
}
