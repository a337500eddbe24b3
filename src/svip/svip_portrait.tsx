import type { ReactNode } from 'react';
import { svipPortraitOpening } from './art/art_measures.ts';
import { levelLook } from './level_looks.ts';
import { Mark } from './mark.tsx';
import styles from './svip_portrait.module.css';

interface SvipPortraitProps {
  level: number;
  /** Side in pixels, frame included. */
  size: number;
  animate?: boolean;
  /** The picture; without one only the frame is drawn, to lie over a picture that is there already. */
  children?: ReactNode;
}

/** Somebody's picture in the frame of a level. */
export function SvipPortrait({ level, size, animate = false, children }: SvipPortraitProps) {
  const { portrait, portraitRound } = levelLook(level);
  return (
    <span className={styles.portrait} style={{ width: size, height: size }}>
      {children && (
        <span className={styles.opening} style={svipPortraitOpening(level, size)}>
          {children}
        </span>
      )}
      <Mark painter={portrait} side={size} animate={animate && level <= 10} round={portraitRound} />
    </span>
  );
}
