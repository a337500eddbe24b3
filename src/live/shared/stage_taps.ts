import { type MouseEvent, useRef } from 'react';
import type { RoomPage } from './room_page_types.ts';

/** Maximum time between the two taps of a double tap. */
export const doubleTapTime = 280;

/**
 * Listeners for the taps on a stage. `onTap` gets whether the tap quickly follows another one. While the user is
 * typing, a tap only closes the keyboard.
 */
export function useStageTaps(page: RoomPage, onTap: (event: MouseEvent<HTMLElement>, follows: boolean) => void) {
  const lastTap = useRef(Number.NEGATIVE_INFINITY);
  const keyboardClosed = useRef(Number.NEGATIVE_INFINITY);
  return {
    /** Keeps the focus in the chat field, so that `dismissChatFocus` can tell whether it had it. */
    onMouseDown: (event: MouseEvent) => event.preventDefault(),
    onClick(event: MouseEvent<HTMLElement>) {
      if (page.dismissChatFocus()) {
        keyboardClosed.current = event.timeStamp;
        return;
      }
      // Ignores the second half of a double tap whose first half closed the keyboard.
      if (event.timeStamp - keyboardClosed.current < doubleTapTime) return;
      const follows = event.timeStamp - lastTap.current < doubleTapTime;
      lastTap.current = event.timeStamp;
      onTap(event, follows);
    },
  };
}
