import { type Ref, useRef } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { liveChatTextSpan } from '../widgets/live_chat_text.tsx';
import { readableAccent } from '../widgets/readable_accent.ts';
import { membershipOf, type SvipDecoration, useSvipDecoration } from './decoration.ts';
import { levelLook } from './level_looks.ts';
import styles from './svip_name.module.css';

interface MemberNameProps {
  ref?: Ref<HTMLSpanElement>;
  decoration: SvipDecoration;
  name: string;
  /** Hides the level, for places that already show it. */
  untitled?: boolean;
  /** For headings: the name takes as many lines as it needs. */
  whole?: boolean;
  className?: string;
}

interface SvipNameProps extends Omit<MemberNameProps, 'ref' | 'decoration'> {
  api: OrvikApi;
  /** Empty for hidden users, whose name shows no level. */
  userId: string;
}

/** A user's name on one line, in the colour of their level, followed by the level if there is space for both. */
export function SvipName({ api, userId, ...name }: SvipNameProps) {
  const box = useRef<HTMLSpanElement>(null);
  const decoration = useSvipDecoration(api, userId, box);
  return <MemberName ref={box} decoration={decoration} {...name} />;
}

/** The same for callers that already have the decoration. */
export function MemberName({ ref, decoration, name, untitled, whole, className = '' }: MemberNameProps) {
  const { level, hasTitle, hasNickname } = membershipOf(decoration);
  const color = level > 0 ? readableAccent(levelLook(level).color) : undefined;
  return (
    <span ref={ref} className={`${whole ? styles.whole : styles.line} ${className}`}>
      <bdi className={styles.name} style={hasNickname ? { color, fontWeight: 700 } : undefined}>
        {liveChatTextSpan(name)}
      </bdi>
      {hasTitle && !untitled && (
        <span className={styles.title} style={{ color }}>
          SVIP {level}
        </span>
      )}
    </span>
  );
}
