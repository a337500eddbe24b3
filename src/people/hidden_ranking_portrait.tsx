import VisibilityOff from '@mui/icons-material/VisibilityOffRounded';
import { type CSSProperties, useState } from 'react';
import styles from './hidden_ranking_portrait.module.css';

interface HiddenRankingPortraitProps {
  /** Side in pixels. */
  size: number;
  /** Two glints travel around the portrait; otherwise they stand still. */
  animate?: boolean;
}

/** Stands for somebody who hides. Decoration only: the name beside it says that they do. */
export function HiddenRankingPortrait({ size, animate = false }: HiddenRankingPortraitProps) {
  const [missing, setMissing] = useState(false);
  return (
    <span className={styles.portrait} style={{ '--size': `${size}px` } as CSSProperties} aria-hidden>
      {missing ? (
        <span className={styles.substitute}>
          <VisibilityOff style={{ fontSize: 'inherit' }} />
        </span>
      ) : (
        <img
          className={styles.picture}
          src="/assets/orvik/rankings/hidden_rank_portrait.png"
          alt=""
          draggable={false}
          onError={() => setMissing(true)}
        />
      )}
      <span className={animate ? `${styles.glints} ${styles.moving}` : styles.glints} />
    </span>
  );
}
