import { useCallback } from 'react';
import type { GiftAnimation, GiftView } from './gift_animation.ts';
import styles from './gift_animation_view.module.css';

interface GiftAnimationViewProps extends Partial<GiftView> {
  animation: GiftAnimation;
}

/** Shows a gift in the whole space of its parent. It starts moving when `animation.play()` is called. */
export function GiftAnimationView({ animation, fit = 'contain', whole = false }: GiftAnimationViewProps) {
  const show = useCallback(
    (space: HTMLElement | null) => (space ? animation.show(space, { fit, whole }) : undefined),
    [animation, fit, whole],
  );
  return <div ref={show} className={styles.space} aria-hidden="true" />;
}
