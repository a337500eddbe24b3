// The page /gallery of the development server. It isn't part of the built app.
import './theme.css';
import { createRoot } from 'react-dom/client';
import { GiftAnimation } from './films/gifts/gift_animation.ts';
import { GalleryPage } from './toolkit/gallery.tsx';
import type { FilmPlayer } from './toolkit/gallery_piece.tsx';

import.meta.glob('./**/*.gallery.ts', { eager: true });

/** Uses the same player as a live, so that the animations look the same. */
const playFilm: FilmPlayer = ({ address, fit, loops }, space, events) => {
  const closing = new AbortController();
  const { signal } = closing;
  const play = async () => {
    const file = fetch(address, { signal }).then(async (response) => new Uint8Array(await response.arrayBuffer()));
    const animation = await GiftAnimation.decode(address.includes('.webp') ? 'webp' : 'svga', file, signal);
    signal.addEventListener('abort', () => animation.dispose());
    animation.show(space, fit);
    const start = () => animation.play({ ...events, onEnd: loops ? start : events.onEnd });
    start();
  };
  play().catch((error) => {
    if (!signal.aborted) space.textContent = String(error);
  });
  return () => closing.abort();
};

createRoot(document.getElementById('root')!).render(<GalleryPage playFilm={playFilm} />);
