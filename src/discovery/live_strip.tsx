/*
 * Shows lives as round buttons that each open their live, in the order of the given list.
 * `LiveStrip` puts the button for starting a live first in any case, then either the people or a
 * text for an empty list. Changes of order are handed to `useReordering` as a list of ids, which
 * are also the React keys, so a person keeps the same element when the order changes.
 */
import Videocam from '@mui/icons-material/VideocamRounded';
import { memo, useRef } from 'react';
import { useTr } from '../i18n/locale.ts';
import { useNavigator } from '../toolkit/navigator.tsx';
import { LiveCatalogImage } from './cover_image.tsx';
import type { LiveCatalogEntry } from './live_catalog_entry.ts';
import styles from './live_strip.module.css';
import { openCatalogLive } from './open_catalog_live.ts';
import { useReordering } from './use_reordering.ts';

/** The running lives as a row of portraits, beginning with a button for the user's own live. */
export function LiveStrip({ lives }: { lives: readonly LiveCatalogEntry[] }) {
  const list = useRef<HTMLUListElement>(null);
  // Runs for an empty list too, because hooks can't be conditional. `Nobody` then stands in place
  // of the `ul`, and the ref holds null.
  useReordering(
    list,
    lives.map((entry) => entry.id),
  );
  return (
    <div className={styles.strip}>
      <OwnLive />
      {lives.length > 0 ? (
        <ul ref={list} className={styles.people}>
          {lives.map((entry, index) => (
            <li key={entry.id}>
              <Person entry={entry} accented={index % 2 === 0} />
            </li>
          ))}
        </ul>
      ) : (
        <Nobody />
      )}
    </div>
  );
}

function OwnLive() {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <button
      type="button"
      className={styles.person}
      aria-label={tr('Iniciar sua live')}
      onClick={() => void navigator.open('/transmitir')}
    >
      <span className={`${styles.ring} ${styles.own}`}>
        <Videocam className={styles.camera} />
      </span>
      <span className={styles.name}>{tr('Sua live')}</span>
    </button>
  );
}

/**
 * `accented` follows the position, not the person: indexes 0, 2 and 4 have it. Someone who moves
 * by one place therefore renders again in spite of `memo`, while a move by two changes no prop.
 */
const Person = memo(function Person({ entry, accented }: { entry: LiveCatalogEntry; accented: boolean }) {
  const navigator = useNavigator();
  return (
    <button type="button" className={styles.person} onClick={() => openCatalogLive(navigator, entry)}>
      <span className={styles.ring} data-accented={accented || undefined}>
        <span className={styles.picture}>
          <LiveCatalogImage entry={entry} width={48} height={48} />
        </span>
        <span className={styles.dot} />
      </span>
      <bdi className={styles.name}>{entry.shortName}</bdi>
    </button>
  );
});

function Nobody() {
  const tr = useTr();
  return (
    <div className={styles.nobody}>
      <p className={styles.nobodyTitle}>{tr('Toda conexão tem um começo.')}</p>
      <p className={styles.nobodyText}>{tr('As pessoas que você acompanha\nvão aparecer por aqui.')}</p>
    </div>
  );
}
