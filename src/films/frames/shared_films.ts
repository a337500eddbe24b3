import { logStep } from '../../toolkit/step_log.ts';

/**
 * Keeps a film for this many milliseconds after its last use, because a user who wrote in a chat often writes again
 * soon.
 */
const cacheTime = 30_000;
const retryDelay = 30_000;

interface Film {
  users: number;
  /** The object URL of the animated picture, or `undefined` if it couldn't be made. */
  readonly address: Promise<string | undefined>;
  /** Stops making the film and frees its memory. */
  end(): void;
  leaving?: ReturnType<typeof setTimeout>;
}

export interface TakenFilm extends Pick<Film, 'address'> {
  /** Must be called exactly once. The film is freed some time after the last user has released it. */
  release(): void;
}

const films = new Map<string, Film>();

/** Returns the film with this name. `make` is called for the first user, and the others share the result. */
export function shareFilm(name: string, make: (signal: AbortSignal) => Promise<Blob>): TakenFilm {
  const film = films.get(name) ?? startFilm(name, make);
  film.users++;
  clearTimeout(film.leaving);
  return {
    address: film.address,
    release: () => {
      film.users--;
      if (film.users === 0) film.leaving = setTimeout(film.end, cacheTime);
    },
  };
}

function startFilm(name: string, make: (signal: AbortSignal) => Promise<Blob>): Film {
  const making = new AbortController();
  const forget = () => films.get(name) === film && films.delete(name);
  let hasFailed = false;
  const address = make(making.signal)
    .then((picture) => URL.createObjectURL(picture))
    .catch((error) => {
      logStep('frame: film not made', error);
      hasFailed = true;
      // Until then, everyone who asks for the film gets this failure.
      setTimeout(forget, retryDelay);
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
