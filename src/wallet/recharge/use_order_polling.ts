import { type RefObject, useCallback, useEffect, useRef } from 'react';
import { appLifecycle, useInterval } from '../../toolkit/app_lifecycle.ts';
import { useOnScreen } from '../../toolkit/on_screen.ts';
import { maxChecks, pollInterval } from './order_status.ts';
import type { RechargeController } from './recharge_controller.ts';

/**
 * Polls an open order while the panel is visible, and when the user returns to the app from paying. Returns a function
 * that restarts the 15 minutes.
 */
export function useOrderPolling(controller: RechargeController, panel: RefObject<HTMLElement | null>): () => void {
  const count = useRef(0);
  const restart = useCallback(() => {
    count.current = 0;
  }, []);
  const check = useCallback(() => {
    if (!controller.attempt || controller.resolving || count.current >= maxChecks) return;
    count.current++;
    void controller.resolve(false);
  }, [controller]);

  useInterval(() => isInWindow(panel.current!) && check(), useOnScreen() ? pollInterval : undefined);
  useEffect(() => {
    restart();
    return appLifecycle.subscribe(() => {
      if (appLifecycle.state === 'resumed') check();
    });
  }, [check, restart]);
  return restart;
}

function isInWindow(element: HTMLElement): boolean {
  const { width, height, top, right, bottom, left } = element.getBoundingClientRect();
  return width > 0 && height > 0 && bottom > 0 && right > 0 && top < innerHeight && left < innerWidth;
}
