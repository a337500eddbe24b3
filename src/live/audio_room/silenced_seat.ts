/**
 * A seat that a guest has done something with, by its request, for as long as the back-end may not know. It outlives the
 * page: nobody is on the air again because they have loaded it anew.
 */
class RememberedSeat {
  constructor(private readonly key: string) {}

  is(requestId: unknown): boolean {
    try {
      return typeof requestId === 'string' && localStorage.getItem(this.key) === requestId;
    } catch {
      return false;
    }
  }

  write(requestId: unknown): void {
    try {
      if (typeof requestId === 'string') localStorage.setItem(this.key, requestId);
      else localStorage.removeItem(this.key);
    } catch {
      // A browser that keeps nothing: what the back-end has heard of counts.
    }
  }
}

/** Its guest has switched the microphone off there, or left it. */
export const silencedSeat = new RememberedSeat('orvik.live.silenced-seat.v1');
/** Its guest has left it. */
export const leftSeat = new RememberedSeat('orvik.live.left-seat.v1');
