import { useSyncExternalStore } from 'react';

const stillness = matchMedia('(prefers-reduced-motion: reduce)');

function watchStillness(listener: () => void): () => void {
  stillness.addEventListener('change', listener);
  return () => stillness.removeEventListener('change', listener);
}

/** The person wants as little motion as possible. */
export function prefersStillness(): boolean {
  return stillness.matches;
}

export function useStillness(): boolean {
  return useSyncExternalStore(watchStillness, prefersStillness);
}

/** Moving the window to another screen or zooming changes the pixel ratio; each value needs a question of its own. */
function watchPixelRatio(listener: () => void): () => void {
  const query = matchMedia(`(resolution: ${devicePixelRatio}dppx)`);
  const onChange = () => {
    stop();
    stop = watchPixelRatio(listener);
    listener();
  };
  let stop = () => query.removeEventListener('change', onChange);
  query.addEventListener('change', onChange);
  return () => stop();
}

export function usePixelRatio(): number {
  return useSyncExternalStore(watchPixelRatio, () => devicePixelRatio);
}
