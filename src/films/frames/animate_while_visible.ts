import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { observeVisibility } from '../../toolkit/element_visibility.ts';
import { pause } from '../../toolkit/pause.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { TakenFilm } from './shared_films.ts';

/** In a busy chat most pictures scroll away within this time. */
const startDelay = 1_000;

interface MovingArt {
  /** The absolute address of the still picture. */
  still: string;
  /** Called when the picture has been visible for `startDelay`. */
  take: () => Promise<TakenFilm>;
}

/** Animates a picture while it is visible, until the returned function is called. */
export function animateWhileVisible(image: HTMLImageElement, { still, take }: MovingArt): () => void {
  const turns = new StaleGuard();
  let taken: TakenFilm | undefined;
  let isVisible = false;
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
    const isCurrent = turns.begin();
    await pause(startDelay);
    if (!isCurrent()) return;
    const film = await take();
    if (!isCurrent()) return film.release();
    taken = film;
    const address = await taken.address;
    if (!isCurrent() || address === undefined) return;
    image.src = address;
    // Gives the picture its own layer, so that its frames don't repaint what is around it.
    image.style.willChange = 'transform';
  };
  const follow = () => {
    if (!isVisible || appLifecycle.state !== 'resumed') stop();
    else if (!isMoving) move().catch(() => {});
  };

  const endings = [
    appLifecycle.subscribe(follow),
    observeVisibility(
      image,
      (seen) => {
        isVisible = seen;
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
