import { useEffect } from 'react';
import { day } from '../../../contract/durations.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import type { LiveProfileCardController } from './live_profile_card_controller.ts';

const refreshInterval = 25_000;
const maxTimerDelay = day;

/** Refreshes an open card, and hides what has expired. */
export function useCardUpkeep(controller: LiveProfileCardController): void {
  const route = useRoute();
  useEffect(() => {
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

  const card = useSelect(controller, ({ data }) => data);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const awaitEnd = () => {
      const left = (card.memberUntil ?? 0) - controller.now;
      if (left <= 0) return;
      timer = setTimeout(
        () => {
          controller.lookAtClock();
          // Starts the next timer here, because `refresh()` may never get a response.
          awaitEnd();
        },
        Math.min(left, maxTimerDelay),
      );
    };
    awaitEnd();
    return () => clearTimeout(timer);
  }, [controller, card]);
}
