import { logStep } from '../../toolkit/step_log.ts';

/** Who speaks in a chat soon speaks again. */
const keptTime = 30_000;
const retryTime = 30_000;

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

/** A film that all who show it share: it is made for the first of them. */
export function shareFilm(name: string, make: (signal: AbortSignal) => Promise<Blob>): TakenFilm {
  const film = films.get(name) ?? startFilm(name, make);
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

function startFilm(name: string, make: (signal: AbortSignal) => Promise<Blob>): Film {
  const making = new AbortController();
  const forget = () => films.get(name) === film && films.delete(name);
  let hasFailed = false;
  const address = make(making.signal)
    .then((picture) => URL.createObjectURL(picture))
    .catch((error) => {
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
