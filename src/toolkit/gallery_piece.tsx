import { useCallback, useRef, useState } from 'react';
import styles from './gallery.module.css';

export interface GalleryFilm {
  address: string;
  /** The size at which the app shows the film. */
  width: number;
  height: number;
  /** `trim` cuts off transparent margins, `cover` fills the box with the whole picture. */
  fit: 'trim' | 'cover';
  loops?: boolean;
}

export interface GalleryPiece {
  picture: string;
  /** The heights in pixels at which the app shows the picture. */
  sizes: readonly number[];
  /** Plays, with the sound, after a tap on the largest picture. */
  film?: GalleryFilm;
  sound?: string;
}

interface FilmEvents {
  onStart(): void;
  onEnd(): void;
}

/** Plays a film in an element. Returns a function that stops it. */
export type FilmPlayer = (film: GalleryFilm, space: HTMLElement, events: FilmEvents) => () => void;

interface GalleryPieceViewProps {
  name: string;
  piece: GalleryPiece;
  playFilm: FilmPlayer;
}

export function GalleryPieceView({ name, piece, playFilm }: GalleryPieceViewProps) {
  const { picture, sizes, film, sound } = piece;
  const [playing, setPlaying] = useState(false);
  const audio = useRef<HTMLAudioElement>(null);
  // `play()` rejects when the sound is stopped before it begins.
  const startSound = useCallback(() => void audio.current?.play().catch(() => {}), []);
  const showFilm = useCallback(
    (space: HTMLElement | null) =>
      space && film ? playFilm(film, space, { onStart: startSound, onEnd: () => setPlaying(false) }) : undefined,
    [film, playFilm, startSound],
  );
  const largest = Math.max(...sizes);
  return (
    <figure className={styles.piece}>
      <div className={styles.sizes}>
        {sizes.map((size) =>
          size === largest && film ? (
            <button
              key={size}
              type="button"
              aria-label={`Play ${name}`}
              aria-pressed={playing}
              onClick={() => setPlaying(!playing)}
            >
              {playing ? (
                <div ref={showFilm} className={styles.film} style={{ width: film.width, height: film.height }} />
              ) : (
                <img src={picture} alt="" height={size} />
              )}
            </button>
          ) : (
            <img key={size} src={picture} alt="" height={size} />
          ),
        )}
      </div>
      {/* biome-ignore lint/a11y/useMediaCaption: the sounds have no words */}
      {playing && sound && <audio ref={audio} src={sound} preload="auto" />}
      <figcaption>{name}</figcaption>
    </figure>
  );
}
