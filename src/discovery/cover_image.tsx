import PersonOutline from '@mui/icons-material/PersonOutlineRounded';
import type { SyntheticEvent } from 'react';
import { OrvikConfig } from '../config.ts';
import { useTr } from '../i18n/locale.ts';
import { useBrokenPicture } from '../toolkit/broken_picture.ts';
import styles from './cover_image.module.css';
import type { LiveCatalogEntry } from './live_catalog_entry.ts';

interface LiveCatalogImageProps {
  entry: LiveCatalogEntry;
  /** Without width and height, the cover fills its parent. */
  width?: number;
  height?: number;
  /** Loads this cover before other images. */
  important?: boolean;
  /** False where something else covers the lower edge. The caller then renders a `ShowcaseLabel` itself. */
  labelled?: boolean;
}

/** The cover of a live, with a placeholder for a missing or broken one. */
export function LiveCatalogImage({ entry, width, height, important = false, labelled = true }: LiveCatalogImageProps) {
  const [broken, setBroken] = useBrokenPicture();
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
      {labelled && entry.showcase && <ShowcaseLabel className={styles.label} />}
    </span>
  );
}

/** Marks a live of the public demonstration. */
export function ShowcaseLabel({ className = '' }: { className?: string }) {
  const tr = useTr();
  return <span className={`${styles.showcase} ${className}`}>{tr('Demonstração pública')}</span>;
}

function resolve(address: string | undefined): string | undefined {
  if (!address) return undefined;
  return URL.parse(address, `${OrvikConfig.apiBase}/`)?.href;
}

// Set on the element directly, so that the card doesn't render again when its image has loaded.
function fadeIn(event: SyntheticEvent<HTMLImageElement>): void {
  event.currentTarget.dataset.shown ??= 'faded';
}

function showFromCache(picture: HTMLImageElement | null): void {
  if (picture?.complete && picture.naturalWidth > 0) picture.dataset.shown ??= 'at-once';
}
