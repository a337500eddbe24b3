import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react';
import { observeVisibility } from '../toolkit/element_visibility.ts';
import { useReducedMotion } from '../toolkit/media_queries.ts';
import { svipRound } from './art/canvas_tools.ts';
import styles from './text_sheen.module.css';

/** From this level on light runs over what members are called and say. */
export const shiningLevel = 7;

/** The part of a round in which the light crosses the text; then it rests. */
const crossing = 0.6;
const stepsPerSecond = 15;

interface TextSheenProps {
  /** Of the text, which must be laid out as it is below. */
  className?: string;
  style?: CSSProperties;
  /** Milliseconds from one light to the next. */
  round?: number;
  /** The part of a round after which the first one comes. */
  after?: number;
  /** Of the white light over something dark. */
  opacity?: number;
  children: ReactNode;
}

/**
 * Light that runs over a text once in a while: the same text again, bright, of which a moving window shows a part. Window and
 * text only shift against each other, which costs no painting. It lies over the positioned element around it.
 */
export function TextSheen(props: TextSheenProps) {
  const { className = '', style, round = svipRound, after = 0.18, opacity = 0.78, children } = props;
  const view = useRef<HTMLSpanElement>(null);
  const text = useRef<HTMLSpanElement>(null);
  const isStill = useReducedMotion();
  useEffect(() => {
    if (!isStill) return shineWhileSeen(view.current!, text.current!, round, after);
  }, [isStill, round, after]);
  return (
    <span ref={view} className={styles.window} style={{ '--light': opacity } as CSSProperties} aria-hidden>
      <bdi ref={text} className={`${styles.text} ${className}`} style={style}>
        {children}
      </bdi>
    </span>
  );
}

/** Animations cost the page something in every frame, even those that rest or that nobody sees: each lives only for its light. */
function shineWhileSeen(view: HTMLElement, text: HTMLElement, round: number, after: number): () => void {
  const duration = crossing * round;
  const timing = { duration, easing: `steps(${Math.round((duration * stepsPerSecond) / 1_000)})` };
  const shift = (from: number, to: number) => [from, to].map((by) => ({ transform: `translateX(${by}%)` }));
  let timer: ReturnType<typeof setTimeout>;
  const shine = () => {
    view.animate(shift(-20, 100), timing);
    text.animate(shift(20, -100), timing);
    timer = setTimeout(shine, round);
  };
  const stopWatching = observeVisibility(view.parentElement!, (isSeen) => {
    clearTimeout(timer);
    if (isSeen) timer = setTimeout(shine, after * round);
  });
  return () => {
    clearTimeout(timer);
    stopWatching();
  };
}
