import { connectionFailure } from '../../data/api_failure.ts';
import { withTimeLimit } from '../../device/time_limit.ts';
import { SerialSteps } from '../../toolkit/serial_steps.ts';
import { logStep } from '../../toolkit/step_log.ts';
import { GiftAssetLoader } from '../gift_asset_loader.ts';
import type { FilmAnswer, FilmOrder } from './film_worker.ts';

const fileLimit = 4 * 1024 * 1024;
/** Few sizes, so that pictures of nearly the same size share a film. */
const sides = [96, 160, 256, 384];
/** Who speaks in a chat soon speaks again. */
const keptTime = 5_000;
const retryTime = 30_000;
const makingTime = 20_000;

/** Fetches the animations of frames, and nothing else. */
export class FrameLoader extends GiftAssetLoader {
  protected override assetUrl(url: string): string {
    const address = this.ownAddress(url, /^\/assets\/frames\/[a-z0-9-]+\.svga$/);
    if (address === undefined) throw connectionFailure('Moldura inválida.');
    return address;
  }
}

interface Film {
  users: number;
  /** The address of a picture that moves by itself; nothing when there is none to be had. */
  readonly address: Promise<string | undefined>;
  /** Ends the making, and everything that was made. */
  end(): void;
  leaving?: ReturnType<typeof setTimeout>;
}

export interface TakenFilm extends Pick<Film, 'address'> {
  /** Has to be called once. What the film holds is given back soon after the last one has called. */
  release(): void;
}

const films = new Map<string, Film>();
/** One is made at a time: a page full of frames leaves processors for everything else. */
const making = new SerialSteps();

/** The film of a frame for a picture of so many pixels. All who show it share one. */
export function takeFilm(apiBase: string, url: string, pixels: number): TakenFilm {
  const side = sides.find((side) => side >= pixels) ?? sides.at(-1)!;
  const name = `${apiBase} ${url} ${side}`;
  const film = films.get(name) ?? startFilm(name, (signal) => makeFilm(apiBase, url, side, signal));
  film.users++;
  clearTimeout(film.leaving);
  return {
    address: film.address,
    release: () => {
      film.users--;
      if (film.users === 0) film.leaving = setTimeout(film.end, keptTime);
    },
  };
}

function startFilm(name: string, make: (signal: AbortSignal) => Promise<string>): Film {
  const making = new AbortController();
  const forget = () => films.get(name) === film && films.delete(name);
  let hasFailed = false;
  const address = make(making.signal).catch((error) => {
    logStep('frame: film not made', error);
    hasFailed = true;
    // Until then whoever wants it gets this answer.
    setTimeout(forget, retryTime);
    return undefined;
  });
  const end = async () => {
    if (hasFailed) return;
    forget();
    making.abort();
    const made = await address;
    if (made) URL.revokeObjectURL(made);
  };
  const film: Film = { users: 0, address, end };
  films.set(name, film);
  return film;
}

async function makeFilm(apiBase: string, url: string, pixels: number, signal: AbortSignal): Promise<string> {
  const loader = new FrameLoader(apiBase);
  try {
    const bytes = await loader.bytes(url, { limit: fileLimit, signal });
    return URL.createObjectURL(await making.run(() => makeInWorker({ bytes, pixels }, signal)));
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
  return withTimeLimit(answer, makingTime).finally(() => worker.terminate());
}
