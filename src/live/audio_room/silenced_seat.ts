import { storedText } from '../../device/stored_text.ts';

/**
 * Stores the id of one seat request on the device until the back-end has confirmed a change to that seat. It survives a
 * reload, so that reloading the page doesn't put the guest back on air.
 */
class RememberedSeat {
  constructor(private readonly key: string) {}

  is(requestId: string | undefined): boolean {
    return requestId !== undefined && storedText.read(this.key) === requestId;
  }

  write(requestId: string | undefined): void {
    storedText.write(this.key, requestId);
  }
}

/** The seat on which the guest muted the microphone, or which they left. */
export const silencedSeat = new RememberedSeat('orvik.live.silenced-seat.v1');
/** The seat that the guest left. */
export const leftSeat = new RememberedSeat('orvik.live.left-seat.v1');
