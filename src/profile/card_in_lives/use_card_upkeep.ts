/*
 * Keeps an open card current: a timer and the app's return to the foreground refresh it, and a
 * second effect wakes the controller when the membership ends.
 */
import { useEffect } from 'react';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { callAt } from '../../toolkit/call_at.ts';
import { useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import type { LiveProfileCardController } from './live_profile_card_controller.ts';

const refreshInterval = 25_000;

/** Refreshes an open card, and hides what has expired. */
export function useCardUpkeep(controller: LiveProfileCardController): void {
  const route = useRoute();
  useEffect(() => {
    // A tick is skipped while the app is in the background or another page covers the card.
    const isVisible = () => appLifecycle.state === 'resumed' && route.isTop;
    const timer = setInterval(() => void (isVisible() && controller.refresh()), refreshInterval);
    const unsubscribe = appLifecycle.subscribe(() => {
      if (appLifecycle.state === 'resumed') void controller.refresh();
    });
    return () => {
      clearInterval(timer);
      unsubscribe();
    };
  }, [controller, route]);

  // A response brings a new object, so the wait starts again with its expiry.
  const card = useSelect(controller, ({ data }) => data);
  useEffect(() => {
    const { memberUntil = 0 } = card;
    // A missing expiry counts as 0 and sets no timer.
    if (memberUntil <= controller.now) return;
    return callAt(
      memberUntil,
      () => controller.lookAtClock(),
      () => controller.now,
    );
  }, [controller, card]);
}
