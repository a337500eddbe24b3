import { storedText } from '../../device/stored_text.ts';

/**
 * A seat that a guest has done something with, by its request, for as long as the back-end may not know. It outlives the
 * page: nobody is on the air again because they have loaded it anew.
 */
class RememberedSeat {
  constructor(private readonly key: string) {}

  is(requestId: unknown): boolean {
    return typeof requestId === 'string' && storedText.read(this.key) === requestId;
  }

  write(requestId: unknown): void {
    storedText.write(this.key, typeof requestId === 'string' ? requestId : undefined);
  }
}

/** Its guest has switched the microphone off there, or left it. */
export const silencedSeat = new RememberedSeat('orvik.live.silenced-seat.v1');
/** Its guest has left it. */
export const leftSeat = new RememberedSeat('orvik.live.left-seat.v1');
