import type { CSSProperties, ReactNode } from 'react';
import { svipRound } from './art/canvas_tools.ts';
import styles from './text_sheen.module.css';

/** From this level on light runs over what members are called and say. */
export const shiningLevel = 7;

interface TextSheenProps {
  /** Of the text, which must be laid out as it is below. */
  className?: string;
  style?: CSSProperties;
  /** Milliseconds from one light to the next. */
  round?: number;
  /** The part of a round by which it runs before the others. */
  ahead?: number;
  /** Of the white light over something dark. */
  opacity?: number;
  children: ReactNode;
}

/**
 * Light that runs over a text once in a while: the same text again, bright, of which a moving window shows a part. Window and
 * text only shift against each other, which costs no painting. It lies over the positioned element around it.
 */
export function TextSheen(props: TextSheenProps) {
  const { className = '', style, round = svipRound, ahead = 0, opacity = 0.78, children } = props;
  const sheen = { '--round': `${round}ms`, '--start': `${-ahead * round}ms`, '--light': opacity } as CSSProperties;
  return (
    <span className={styles.window} style={sheen} aria-hidden>
      <span className={`${styles.text} ${className}`} style={style}>
        {children}
      </span>
    </span>
  );
}
