import type { ReactNode } from 'react';
import { PaintedCanvas } from '../toolkit/painting.tsx';
import { svipRound } from './art/canvas_tools.ts';
import { levelLook } from './level_looks.ts';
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
export function SvipPortrait({ level, size, animate = true, children }: SvipPortraitProps) {
  return (
    <span className={styles.portrait} style={{ width: size, height: size }}>
      {children && <span className={styles.opening}>{children}</span>}
      <PaintedCanvas
        painter={levelLook(level).portrait}
        width={size}
        height={size}
        clock={animate ? svipRound : undefined}
      />
    </span>
  );
}
