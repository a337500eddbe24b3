import { useEffect } from 'react';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import type { LiveProfileCardController } from './live_profile_card_controller.ts';

const refreshTime = 25_000;
const longestSleep = 24 * 60 * 60_000;

/** Refreshes an open card, and hides what has expired. */
export function useCardUpkeep(controller: LiveProfileCardController): void {
  const route = useRoute();
  useEffect(() => {
    const isSeen = () => appLifecycle.state === 'resumed' && route.isTop;
    const timer = setInterval(() => void (isSeen() && controller.refresh()), refreshTime);
    const stopFollowing = appLifecycle.addListener(() => {
      if (appLifecycle.state === 'resumed') void controller.refresh();
    });
    return () => {
      clearInterval(timer);
      stopFollowing();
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
        Math.min(left, longestSleep),
      );
    };
    awaitEnd();
    return () => clearTimeout(timer);
  }, [controller, card]);
}
