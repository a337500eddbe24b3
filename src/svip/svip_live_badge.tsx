import type { CSSProperties } from 'react';
import type { JsonMap } from '../data/json.ts';
import { membershipOf } from './decoration.ts';
import { levelLook } from './level_looks.ts';
import { Mark } from './mark.tsx';
import { PackedPicture } from './packed_picture.tsx';
import styles from './svip_live_badge.module.css';

interface SvipLiveBadgeProps {
  /** From `useSvipDecoration`, or what a list sends of it: "level" and "benefits". */
  decoration: JsonMap;
  /** The smaller one, for the chat over a picture. */
  compact?: boolean;
  animate?: boolean;
}

/** "SVIP 2" beside a name; nothing for whoever has no such title. */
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
          <PackedPicture address={emblem.picture} style={{ scale: emblem.zoom }} />
        ) : (
          // In the smaller chip nobody could see it sparkle.
          <Mark painter={emblem} side={20} animate={animate && !compact} />
        )}
      </span>
      SVIP {level}
    </span>
  );
}
