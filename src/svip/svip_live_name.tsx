import type { CSSProperties } from 'react';
import { liveChatTextSpan } from '../widgets/live_chat_text.tsx';
import { membershipOf, type SvipDecoration } from './decoration.ts';
import { levelLook } from './level_looks.ts';
import { Mark } from './mark.tsx';
import styles from './svip_live_name.module.css';
import { shiningLevel, TextSheen } from './text_sheen.tsx';

interface SvipLiveNameProps {
  decoration: SvipDecoration;
  name: string;
  animate?: boolean;
  /** Cuts longer names with "…". Without it, the name takes as many lines as it needs. */
  maxLines?: number;
  /** For size and colour. The colour of members takes precedence. */
  className?: string;
}

/** A name with the colour and glow of its level. Without that benefit, a plain name. */
export function SvipLiveName({ decoration, name, animate = true, maxLines, className = '' }: SvipLiveNameProps) {
  const { level, hasNickname } = membershipOf(decoration);
  const lines = { '--lines': maxLines } as CSSProperties;
  const cut = maxLines === undefined ? '' : maxLines === 1 ? styles.oneLine : styles.someLines;
  const text = liveChatTextSpan(name);
  if (!hasNickname) {
    return (
      <span className={`${styles.name} ${className}`}>
        <bdi className={`${styles.text} ${cut}`} style={lines}>
          {text}
        </bdi>
      </span>
    );
  }
  const { name: color, ornament } = levelLook(level);
  const isShining = animate && level >= shiningLevel;
  const glow = `${4 + 0.35 * level}px`;
  return (
    <span
      className={`${styles.name} ${className} ${styles.member}`}
      style={{ '--name': color, '--glow': glow } as CSSProperties}
    >
      <bdi className={`${styles.text} ${cut} ${isShining ? styles.shining : ''}`} style={lines}>
        {/* Before the text, because Safari only shows "…" if nothing follows the last line. */}
        {isShining && (
          <TextSheen className={`${styles.again} ${cut}`} style={lines}>
            {text}
          </TextSheen>
        )}
        {animate && !isShining && (
          <span className={`${styles.light} ${cut}`} style={lines} aria-hidden>
            {text}
          </span>
        )}
        {text}
      </bdi>
      {ornament && (
        <span className={styles.ornament}>
          <Mark painter={ornament} side={19} animate={animate} />
        </span>
      )}
    </span>
  );
}
