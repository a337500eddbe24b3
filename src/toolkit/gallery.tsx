import styles from './gallery.module.css';
import { PaintedCanvas, type Painter } from './painting.tsx';

interface GalleryEntry {
  painter: Painter;
  width: number;
  height: number;
  progress: number;
}

const entries = new Map<string, GalleryEntry>();

/** Hangs a piece of drawn art into the gallery, at one size and one moment, for eyes and for tests. */
export function galleryEntry(name: string, painter: Painter, width: number, height: number, progress = 0): void {
  entries.set(name, { painter, width, height, progress });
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
        </section>
      ))}
    </div>
  );
}
