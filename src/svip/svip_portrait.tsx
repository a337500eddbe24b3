import type { ReactNode } from 'react';
import { svipPortraitOpening } from './art/art_measures.ts';
import { levelLook } from './level_looks.ts';
import { Mark } from './mark.tsx';
import styles from './svip_portrait.module.css';

interface SvipPortraitProps {
  level: number;
  /** The side length in pixels, including the frame. */
  size: number;
  animate?: boolean;
  /** The picture. Without it, only the frame is drawn, for use over an existing picture. */
  children?: ReactNode;
}

/** A portrait in the frame of a level. */
export function SvipPortrait({ level, size, animate = false, children }: SvipPortraitProps) {
  const { portrait, portraitLoopDuration } = levelLook(level);
  return (
    <span className={styles.portrait} style={{ width: size, height: size }}>
      {children && (
        <span className={styles.opening} style={svipPortraitOpening(level, size)}>
          {children}
        </span>
      )}
      <Mark painter={portrait} side={size} animate={animate && level <= 10} loopDuration={portraitLoopDuration} />
    </span>
  );
}
