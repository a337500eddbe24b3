import { useRef } from 'react';
import { useWideEnough } from '../toolkit/use_wide_enough.ts';
import { medalPlaces } from './medals_and_crowns.tsx';
import type { RankingEntry } from './ranking_entry.ts';
import styles from './ranking_list.module.css';
import { RankingRow } from './ranking_row.tsx';

/** The first three places on a podium, and all others in rows below it. */
export function RankingList({ entries }: { entries: readonly RankingEntry[] }) {
  const list = useRef<HTMLOListElement>(null);
  const wide = useWideEnough(list, 560);
  // With a very large font on a phone there is no room for the podium.
  const hasRoom = useWideEnough(list, 15 * Number.parseFloat(getComputedStyle(document.documentElement).fontSize));
  // Shared or missing places don't fit on the podium.
  const hasStage = hasRoom && entries.slice(0, medalPlaces).every(({ rank }, index) => rank === index + 1);
  const faceSize = (index: number) => {
    if (!hasStage || index >= medalPlaces) return wide ? 64 : 54;
    return (index === 0 ? 108 : 84) * (wide ? 1.25 : 1);
  };
  return (
    <ol ref={list} className={styles.list} data-stage={hasStage || undefined} data-testid="ranking-list">
      {entries.map((entry, index) => (
        <li key={`${entry.rank} ${entry.id ?? index}`}>
          <RankingRow entry={entry} faceSize={faceSize(index)} winner={hasStage && index < medalPlaces} />
        </li>
      ))}
    </ol>
  );
}
