import { useCallback } from 'react';
import type { GiftAnimation } from './gift_animation.ts';
import styles from './gift_animation_view.module.css';
import type { GiftFit } from './gift_placement.ts';

interface GiftAnimationViewProps {
  animation: GiftAnimation;
  fit?: GiftFit;
}

/** Shows a gift in the whole space of its parent. It starts moving when `animation.play()` is called. */
export function GiftAnimationView({ animation, fit }: GiftAnimationViewProps) {
  const show = useCallback(
    (space: HTMLElement | null) => (space ? animation.show(space, fit) : undefined),
    [animation, fit],
  );
  return <div ref={show} className={styles.space} aria-hidden="true" />;
}
