import PersonOutline from '@mui/icons-material/PersonOutlineRounded';
import { type SyntheticEvent, useState } from 'react';
import { OrvikConfig } from '../config.ts';
import type { LiveCatalogEntry } from '../data/live_catalog.ts';
import { useTr } from '../i18n/locale.ts';
import styles from './live_catalog_image.module.css';

export interface LiveCatalogImageProps {
  entry: LiveCatalogEntry;
  /** Without them the picture fills its parent. */
  width?: number;
  height?: number;
  /** For the one picture that everybody looks at first. */
  important?: boolean;
}

/** The cover of a live, with a stand-in for one that is missing or broken. */
export function LiveCatalogImage({ entry, width, height, important = false }: LiveCatalogImageProps) {
  const tr = useTr();
  const [broken, setBroken] = useState<string>();
  const address = resolve(entry.imageUrl);
  return (
    <span className={styles.frame} style={{ width, height }}>
      {address && address !== broken ? (
        <img
          className={styles.picture}
          src={address}
          alt=""
          loading={important ? 'eager' : 'lazy'}
          fetchPriority={important ? 'high' : 'auto'}
          decoding="async"
          draggable={false}
          ref={showFromCache}
          onLoad={fadeIn}
          onError={() => setBroken(address)}
        />
      ) : (
        <span className={styles.fallback}>
          <PersonOutline className={styles.person} />
        </span>
      )}
      {entry.showcase && <span className={styles.label}>{tr('Demonstração pública')}</span>}
    </span>
  );
}

function resolve(address: string | undefined): string | undefined {
  if (!address) return undefined;
  return URL.parse(address, `${OrvikConfig.apiBase}/`)?.href;
}

// Marked on the element itself: a picture that arrives does not draw its card again.
function fadeIn(event: SyntheticEvent<HTMLImageElement>): void {
  event.currentTarget.dataset.shown ??= 'faded';
}

function showFromCache(picture: HTMLImageElement | null): void {
  if (picture?.complete && picture.naturalWidth > 0) picture.dataset.shown ??= 'at-once';
}
