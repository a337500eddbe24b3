import { useState } from 'react';
import styles from './gallery.module.css';
import { PaintedCanvas, type Painter } from './painting.tsx';

interface GalleryEntry {
  painter: Painter;
  width: number;
  height: number;
  progress: number;
}

interface GalleryPiece {
  picture: string;
  /** The sides at which the app shows the picture. */
  sizes: readonly number[];
  /** A moving picture that plays when it is pressed. */
  film?: string;
  sound?: string;
}

const entries = new Map<string, GalleryEntry>();
const pieces = new Map<string, GalleryPiece>();

/** Hangs a piece of drawn art into the gallery, at one size and one moment, for eyes and for tests. */
export function galleryEntry(name: string, painter: Painter, width: number, height: number, progress = 0): void {
  entries.set(name, { painter, width, height, progress });
}

/** Hangs a packed picture into the gallery, with its film and its sound; all are addresses. */
export function galleryPiece(name: string, piece: GalleryPiece): void {
  pieces.set(name, piece);
}

function Piece({ name, piece }: { name: string; piece: GalleryPiece }) {
  const { picture, sizes, film, sound } = piece;
  const [plays, setPlays] = useState(0);
  const largest = Math.max(...sizes);
  return (
    <figure className={styles.piece}>
      <div className={styles.sizes}>
        {sizes.map((size) =>
          size === largest && (film || sound) ? (
            <button key={size} type="button" aria-label={`Play ${name}`} onClick={() => setPlays(plays + 1)}>
              {/* A film that plays once starts again only under a new address. */}
              <img src={film && plays ? `${film}?${plays}` : picture} alt="" height={size} />
            </button>
          ) : (
            <img key={size} src={picture} alt="" height={size} />
          ),
        )}
      </div>
      {/* biome-ignore lint/a11y/useMediaCaption: what is heard has no words */}
      {plays > 0 && <audio key={plays} src={sound} autoPlay />}
      <figcaption>{name}</figcaption>
    </figure>
  );
}

/** Every registered piece of drawn art, on dark and on light ground. For development only. */
export function GalleryPage() {
  return (
    <div className={styles.gallery}>
      {(['dark', 'light'] as const).map((appearance) => (
        <section key={appearance} className={styles.wall} data-appearance={appearance}>
          {[...entries].map(([name, { painter, width, height, progress }]) => (
            <figure key={name} className={styles.piece}>
              <PaintedCanvas painter={painter} width={width} height={height} progress={progress} label={name} />
              <figcaption>
                {name} · {width} × {height} · {progress}
              </figcaption>
            </figure>
          ))}
          {[...pieces].map(([name, piece]) => (
            <Piece key={name} name={name} piece={piece} />
          ))}
        </section>
      ))}
    </div>
  );
}
