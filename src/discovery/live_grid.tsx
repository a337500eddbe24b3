import { useRef } from 'react';
import { LiveCard } from './live_card.tsx';
import type { LiveCatalogEntry } from './live_catalog_entry.ts';
import styles from './live_grid.module.css';
import { useReordering } from './use_reordering.ts';

interface LiveGridProps {
  lives: readonly LiveCatalogEntry[];
  /** Uses the cards of the wide layout, which are in landscape with the host below. */
  wide: boolean;
  /** The default opens a live over this page. */
  onOpen?: (entry: LiveCatalogEntry) => void;
}

export function LiveGrid({ lives, wide, onOpen }: LiveGridProps) {
  const list = useRef<HTMLUListElement>(null);
  useReordering(
    list,
    lives.map((entry) => entry.id),
  );
  return (
    <div className={styles.area}>
      <ul ref={list} className={styles.grid} data-wide={wide || undefined} data-reorders>
        {lives.map((entry) => (
          <li key={entry.id} className={styles.cell}>
            <LiveCard entry={entry} highlighted={entry.highlight?.isActive() ?? false} wide={wide} onOpen={onOpen} />
          </li>
        ))}
      </ul>
    </div>
  );
}

/** Placeholders for the cards while the first lives load. */
export function LiveGridSkeleton({ wide }: { wide: boolean }) {
  return (
    <div className={styles.area} aria-hidden>
      <div className={styles.grid} data-wide={wide || undefined}>
        {Array.from({ length: wide ? 8 : 4 }, (_, index) => (
          <span key={index} className={styles.ghost} />
        ))}
      </div>
    </div>
  );
}
