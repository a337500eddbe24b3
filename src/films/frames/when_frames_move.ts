import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { observeVisibility } from '../../toolkit/element_visibility.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { TakenFilm } from './shared_films.ts';

/** In a busy chat most pictures are gone before anybody could look at them. */
const settlingTime = 1_000;

interface MovingArt {
  /** The whole address of the picture that stands in its place. */
  still: string;
  /** Asked for its film when it has stayed in sight for a moment. */
  take: () => Promise<TakenFilm>;
}

/** Lets a picture move for as long as it is in sight, until the returned function is called. */
export function moveWhileSeen(image: HTMLImageElement, { still, take }: MovingArt): () => void {
  const turns = new StaleGuard();
  let taken: TakenFilm | undefined;
  let isSeen = false;
  let isMoving = false;

  const stop = () => {
    if (!isMoving) return;
    isMoving = false;
    turns.end();
    taken?.release();
    taken = undefined;
    if (image.src.startsWith('blob:')) image.src = still;
    image.style.willChange = '';
  };
  const move = async () => {
    isMoving = true;
    const current = turns.begin();
    await new Promise((resolve) => setTimeout(resolve, settlingTime));
    if (!current()) return;
    const film = await take();
    if (!current()) return film.release();
    taken = film;
    const address = await taken.address;
    if (!current() || address === undefined) return;
    image.src = address;
    // Each new picture paints this much anew, not what lies around it.
    image.style.willChange = 'transform';
  };
  const follow = () => {
    if (!isSeen || appLifecycle.state !== 'resumed') stop();
    else if (!isMoving) move().catch(() => {});
  };

  const endings = [
    appLifecycle.addListener(follow),
    observeVisibility(
      image,
      (seen) => {
        isSeen = seen;
        follow();
      },
      'some',
    ),
  ];
  return () => {
    for (const end of endings) end();
    stop();
  };
}
