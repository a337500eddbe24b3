import { useEffect, useRef } from 'react';
import { onAnimationFrame } from '../../../toolkit/animation_loop.ts';
import { prefersReducedMotion } from '../../../toolkit/media_queries.ts';

/**
 * Animates from the shown value to a new one without React renders. `between` interpolates, `show` displays each step.
 * A change during the animation continues from the value shown at that time.
 */
export function useAnimatedValue<T>(
  value: T,
  duration: number,
  between: (from: T, to: T, part: number) => T,
  show: (now: T) => void,
  start = value,
): void {
  const shown = useRef(start);
  const newest = useRef({ between, show });
  useEffect(() => {
    newest.current = { between, show };
  });
  useEffect(() => {
    const from = shown.current;
    let elapsed = 0;
    newest.current.show(from);
    const move = (milliseconds: number) => {
      elapsed += milliseconds;
      const part = prefersReducedMotion() ? 1 : Math.min(elapsed / duration, 1);
      shown.current = part === 1 ? value : newest.current.between(from, value, 1 - (1 - part) ** 3);
      newest.current.show(shown.current);
      if (part === 1) stop();
    };
    const stop = onAnimationFrame(move);
    return stop;
  }, [value, duration]);
}
