import type { CSSProperties } from 'react';
import { Picture } from '../toolkit/picture.tsx';
import { membershipOf, type SvipDecoration } from './decoration.ts';
import { levelLook } from './level_looks.ts';
import { Mark } from './mark.tsx';
import styles from './svip_live_badge.module.css';

interface SvipLiveBadgeProps {
  decoration: SvipDecoration;
  /** The smaller version for chat over the video. */
  compact?: boolean;
  animate?: boolean;
}

/** The badge "SVIP 2" beside a name. Renders nothing if the user has no title. */
export function SvipLiveBadge({ decoration, compact = false, animate = true }: SvipLiveBadgeProps) {
  const { level, hasTitle } = membershipOf(decoration);
  if (!hasTitle) return null;
  const { chip, emblem } = levelLook(level);
  const colors = { '--from': chip.from, '--to': chip.to, '--border': chip.border, '--text-color': chip.text };
  return (
    <span
      className={`${styles.badge} ${compact ? styles.compact : ''}`}
      style={colors as CSSProperties}
      role="img"
      aria-label={`SVIP ${level}`}
    >
      <span className={styles.emblem}>
        {'picture' in emblem ? (
          <Picture src={emblem.picture} style={{ scale: emblem.zoom }} />
        ) : (
          // The sparkle would be too small to see in a compact badge.
          <Mark painter={emblem} side={20} animate={animate && !compact} />
        )}
      </span>
      SVIP {level}
    </span>
  );
}
