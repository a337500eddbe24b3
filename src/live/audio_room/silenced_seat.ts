const key = 'orvik.live.silenced-seat.v1';

/**
 * The seat whose guest has switched the microphone off or left it, by its request, for as long as the back-end may not know.
 * It outlives the page: nobody is on the air again because they have loaded it anew.
 */
export const silencedSeat = {
  is(requestId: unknown): boolean {
    try {
      return typeof requestId === 'string' && localStorage.getItem(key) === requestId;
    } catch {
      return false;
    }
  },
  write(requestId: unknown): void {
    try {
      if (typeof requestId === 'string') localStorage.setItem(key, requestId);
      else localStorage.removeItem(key);
    } catch {
      // A browser that keeps nothing: what the back-end has heard of counts.
    }
  },
};
