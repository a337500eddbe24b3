import styles from './gallery.module.css';
import { type FilmPlayer, type GalleryPiece, GalleryPieceView } from './gallery_piece.tsx';
import { PaintedCanvas, type Painter } from './painting.tsx';

interface GalleryEntry {
  painter: Painter;
  width: number;
  height: number;
  progress: number;
}

const entries = new Map<string, GalleryEntry>();
const pieces = new Map<string, GalleryPiece>();
const sounds = new Map<string, string>();

/** Adds canvas art to the gallery, at one size and one point of its animation. */
export function galleryEntry(name: string, painter: Painter, width: number, height: number, progress = 0): void {
  entries.set(name, { painter, width, height, progress });
}

/** Adds a picture file with its animation and sound. */
export function galleryPiece(name: string, piece: GalleryPiece): void {
  pieces.set(name, piece);
}

/** Adds a sound without a picture. */
export function gallerySound(name: string, address: string): void {
  sounds.set(name, address);
}

/** Shows all registered art on dark and light backgrounds, and plays the sounds. For development and tests only. */
export function GalleryPage({ playFilm }: { playFilm: FilmPlayer }) {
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
            <GalleryPieceView key={name} name={name} piece={piece} playFilm={playFilm} />
          ))}
        </section>
      ))}
      <section className={styles.wall}>
        {[...sounds].map(([name, address]) => (
          <figure key={name} className={styles.piece}>
            {/* biome-ignore lint/a11y/useMediaCaption: the sounds have no words */}
            <audio src={address} controls preload="none" aria-label={name} />
            <figcaption>{name}</figcaption>
          </figure>
        ))}
      </section>
    </div>
  );
}
