import { useCallback } from 'react';
import type { GiftAnimation, GiftView } from './gift_animation.ts';
import styles from './gift_animation_view.module.css';

interface GiftAnimationViewProps extends Partial<GiftView> {
  animation: GiftAnimation;
}

/** Shows a gift in all the room that its parent gives it. It moves once the animation is told to play. */
export function GiftAnimationView({ animation, fit = 'contain', whole = false }: GiftAnimationViewProps) {
  const show = useCallback(
    (space: HTMLElement | null) => (space ? animation.show(space, { fit, whole }) : undefined),
    [animation, fit, whole],
  );
  return <div ref={show} className={styles.space} aria-hidden="true" />;
}
