import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react';
import { observeVisibility } from '../toolkit/element_visibility.ts';
import { useReducedMotion } from '../toolkit/media_queries.ts';
import { svipLoopDuration } from './art/canvas_tools.ts';
import styles from './text_sheen.module.css';

/** From this level on, a light runs over the name and the messages. */
export const shiningLevel = 7;

/** The share of the interval in which the light crosses the text. Then it pauses. */
const crossingShare = 0.6;
const stepsPerSecond = 15;

interface TextSheenProps {
  /** The text's own class. The copy must have the same layout as the original. */
  className?: string;
  style?: CSSProperties;
  /** The interval between two lights in milliseconds. */
  loopDuration?: number;
  /** The delay of the first light, as a share of the interval. */
  after?: number;
  /** The opacity of the white light on a dark background. */
  opacity?: number;
  children: ReactNode;
}

/**
 * A light that runs over a text from time to time: a bright copy of the text, of which a moving window shows a part.
 * Only transforms are animated, which needs no repainting. Covers the positioned element around it.
 */
export function TextSheen(props: TextSheenProps) {
  const { className = '', style, loopDuration = svipLoopDuration, after = 0.18, opacity = 0.78, children } = props;
  const view = useRef<HTMLSpanElement>(null);
  const text = useRef<HTMLSpanElement>(null);
  const isStill = useReducedMotion();
  useEffect(() => {
    if (!isStill) return shineWhileVisible(view.current!, text.current!, loopDuration, after);
  }, [isStill, loopDuration, after]);
  return (
    <span ref={view} className={styles.window} style={{ '--light': opacity } as CSSProperties} aria-hidden>
      <bdi ref={text} className={`${styles.text} ${className}`} style={style}>
        {children}
      </bdi>
    </span>
  );
}

/** Starts a new animation for each light, because even paused or hidden animations cost time in every frame. */
function shineWhileVisible(view: HTMLElement, text: HTMLElement, loopDuration: number, after: number): () => void {
  const duration = crossingShare * loopDuration;
  const timing = { duration, easing: `steps(${Math.round((duration * stepsPerSecond) / 1_000)})` };
  const shift = (from: number, to: number) => [from, to].map((by) => ({ transform: `translateX(${by}%)` }));
  let timer: ReturnType<typeof setTimeout>;
  const shine = () => {
    view.animate(shift(-20, 100), timing);
    text.animate(shift(20, -100), timing);
    timer = setTimeout(shine, loopDuration);
  };
  const stopWatching = observeVisibility(view.parentElement!, (isVisible) => {
    clearTimeout(timer);
    if (isVisible) timer = setTimeout(shine, after * loopDuration);
  });
  return () => {
    clearTimeout(timer);
    stopWatching();
  };
}
