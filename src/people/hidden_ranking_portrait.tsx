import VisibilityOff from '@mui/icons-material/VisibilityOffRounded';
import type { CSSProperties } from 'react';
import { Picture } from '../toolkit/picture.tsx';
import styles from './hidden_ranking_portrait.module.css';

interface HiddenRankingPortraitProps {
  /** Width and height in pixels. */
  size: number;
  /** Rotates the two highlights around the portrait. */
  animate?: boolean;
}

/** The picture of a hidden user. Decorative, because the name beside it already says that the user is hidden. */
export function HiddenRankingPortrait({ size, animate = false }: HiddenRankingPortraitProps) {
  return (
    <span className={styles.portrait} style={{ '--size': `${size}px` } as CSSProperties} aria-hidden>
      <Picture
        className={styles.picture}
        src="/assets/orvik/rankings/hidden_rank_portrait.png"
        placeholder={
          <span className={styles.substitute}>
            <VisibilityOff style={{ fontSize: 'inherit' }} />
          </span>
        }
      />
      <span className={animate ? `${styles.glints} ${styles.moving}` : styles.glints} />
    </span>
  );
}
