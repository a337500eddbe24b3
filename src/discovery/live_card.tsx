/*
 * Draws a running live as one button that opens it. The `wide` flag picks the layout: a narrow
 * card lays the host's name, the title and the category over the cover, while a wide card lays
 * only category and title there and adds a row about the host below. The button carries its own
 * accessible name and description, so that these don't depend on the layout. Whether the highlight
 * shows is decided by the caller, because nothing here reads the clock or starts a timer.
 */
import ArrowOutward from '@mui/icons-material/ArrowOutwardRounded';
import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import ChatBubble from '@mui/icons-material/ChatBubbleRounded';
import MusicNote from '@mui/icons-material/MusicNoteRounded';
import PeopleAlt from '@mui/icons-material/PeopleAltRounded';
import { type CSSProperties, memo } from 'react';
import { lookUp } from '../data/look_up.ts';
import { useTr } from '../i18n/locale.ts';
import { levelColors } from '../svip/level_colors.ts';
import { useNavigator } from '../toolkit/navigator.tsx';
import { LiveCatalogImage, ShowcaseLabel } from './cover_image.tsx';
import styles from './live_card.module.css';
import type { LiveCatalogEntry } from './live_catalog_entry.ts';
import { highlightExplanation, LiveHighlightBadge } from './live_highlight_badge.tsx';
import { openCatalogLive } from './open_catalog_live.ts';

/**
 * Keyed by the category as it stands in the entry, before translation. A translated key would
 * match in one language only. Other categories get the `AutoAwesome` icon.
 */
const categoryIcons: Record<string, typeof AutoAwesome> = { Música: MusicNote, Conversa: ChatBubble };

interface LiveCardProps {
  entry: LiveCatalogEntry;
  /** Whether the entry's highlight is active. A separate prop, because it expires without a change of the entry. */
  highlighted: boolean;
  wide: boolean;
  /** The default opens the live over this page. */
  onOpen?: (entry: LiveCatalogEntry) => void;
}

/**
 * `memo` compares the props by identity, so the card skips a render only if the caller passes the
 * same entry object and the same `onOpen` function again. An `onOpen` created inline at each
 * render would defeat this.
 */
export const LiveCard = memo(function LiveCard({ entry, highlighted, wide, onOpen }: LiveCardProps) {
  const tr = useTr();
  const navigator = useNavigator();
  // Parts that don't apply are `false` here and are filtered out before the join. A live in
  // "Conversa" with 12 viewers, neither showcase nor highlighted, gives "Conversa. 12 assistindo"
  // in Portuguese.
  const details = [
    entry.showcase && tr('Demonstração pública'),
    tr(entry.category),
    tr('{0} assistindo', [entry.viewerText]),
    highlighted && tr(highlightExplanation),
  ];
  return (
    <button
      type="button"
      className={styles.card}
      data-wide={wide || undefined}
      aria-label={tr('Live de {0}: {1}', [entry.displayName, entry.title])}
      aria-description={details.filter(Boolean).join('. ')}
      onClick={() => (onOpen ? onOpen(entry) : openCatalogLive(navigator, entry))}
    >
      <span className={styles.frame} data-appearance="dark" style={frameStyle(entry)}>
        <span className={styles.cover}>
          <LiveCatalogImage entry={entry} labelled={false} />
        </span>
        <span className={styles.shade} />
        <span className={styles.text}>
          {entry.showcase && <ShowcaseLabel className={styles.showcase} />}
          {wide ? <WideText entry={entry} /> : <NarrowText entry={entry} />}
        </span>
        {/* After the host's name in the document, so that screen readers read the name first. */}
        <span className={styles.pills}>
          <Pills live={tr('AO VIVO')} viewers={entry.viewerText} />
        </span>
        {highlighted && <LiveHighlightBadge className={styles.highlight} />}
      </span>
      {wide && <HostRow entry={entry} />}
    </button>
  );
});

/**
 * Sets a CSS variable for the stylesheet instead of the border itself.
 */
function frameStyle({ liveFrame, styleLevel }: LiveCatalogEntry): CSSProperties | undefined {
  if (!liveFrame) return undefined;
  // Levels count from 1 but the array from 0, so level 3 reads index 2. Level 0 reads index -1,
  // which is undefined, and gets the fallback colour.
  return { '--border': `2px solid ${levelColors[styleLevel - 1]?.[0] ?? '#2a2433'}` } as CSSProperties;
}

/** Both labels shrink on narrow cards, because a cut number would be wrong. */
function Pills({ live, viewers }: { live: string; viewers: string }) {
  // The stylesheet gets the combined length of both labels: "AO VIVO" with "12" gives 7 + 2 = 9.
  return (
    <span className={styles.pair} style={{ '--letters': live.length + viewers.length } as CSSProperties}>
      <span className={styles.pill}>
        <span className={styles.dot} />
        <span className={styles.cut}>{live}</span>
      </span>
      <span className={styles.pill}>
        <PeopleAlt className={styles.people} />
        {viewers}
      </span>
    </span>
  );
}

function NarrowText({ entry }: { entry: LiveCatalogEntry }) {
  const tr = useTr();
  const CategoryIcon = lookUp(categoryIcons, entry.category) ?? AutoAwesome;
  return (
    <>
      <bdi className={styles.headline}>{entry.displayName}</bdi>
      <bdi className={`${styles.title} ${styles.cut}`}>{entry.title}</bdi>
      <span className={styles.category}>
        <CategoryIcon className={styles.categoryIcon} />
        <span className={styles.cut}>{tr(entry.category)}</span>
      </span>
    </>
  );
}

/**
 * Leaves out the host's name, because `HostRow` shows it below the cover.
 */
function WideText({ entry }: { entry: LiveCatalogEntry }) {
  const tr = useTr();
  return (
    <>
      <span className={`${styles.category} ${styles.cut}`}>{tr(entry.category)}</span>
      <bdi className={styles.headline}>{entry.title}</bdi>
    </>
  );
}

function HostRow({ entry }: { entry: LiveCatalogEntry }) {
  const tr = useTr();
  return (
    <span className={styles.host}>
      <span className={styles.hostPicture}>
        <LiveCatalogImage entry={entry} />
      </span>
      <span className={styles.hostText}>
        <bdi className={styles.hostName}>{entry.displayName}</bdi>
        <span className={`${styles.hostCategory} ${styles.cut}`}>{tr(entry.category)}</span>
      </span>
      <ArrowOutward className={styles.arrow} />
    </span>
  );
}
