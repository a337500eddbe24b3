import VisibilityOff from '@mui/icons-material/VisibilityOffRounded';
import { type CSSProperties, useState } from 'react';
import styles from './hidden_ranking_portrait.module.css';

interface HiddenRankingPortraitProps {
  /** Width and height in pixels. */
  size: number;
  /** Rotates the two highlights around the portrait. */
  animate?: boolean;
}

/** The picture of a hidden user. Decorative, because the name beside it already says that the user is hidden. */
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
