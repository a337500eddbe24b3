import type { OrvikApi } from '../data/api.ts';
import { readableAccent } from '../widgets/readable_accent.ts';
import { membershipOf, useSvipDecoration } from './decoration.ts';
import { levelLook } from './level_looks.ts';
import styles from './svip_name.module.css';

interface SvipNameProps {
  api: OrvikApi;
  userId: string;
  name: string;
  className?: string;
}

/** Somebody's name on one line, in the colour of their level, with the level after it. */
export function SvipName({ api, userId, name, className = '' }: SvipNameProps) {
  const { level, hasTitle, hasNickname } = membershipOf(useSvipDecoration(api, userId));
  const color = level > 0 ? readableAccent(levelLook(level).color) : undefined;
  return (
    <span className={`${styles.row} ${className}`}>
      <bdi className={styles.name} style={hasNickname ? { color, fontWeight: 700 } : undefined}>
        {name}
      </bdi>
      {hasTitle && (
        <span className={styles.title} style={{ color }}>
          SVIP {level}
        </span>
      )}
    </span>
  );
}
