/**
 * How long a live waits for somebody whose connection is lost; in milliseconds. Browsers report every ten seconds; a
 * sleeping phone may miss some.
 */

/** For a viewer, who is counted until then. */
export const viewerMayReturn = 45_000;

/** For the host, without a word from them or while their page is loaded anew. Then the live ends. */
export const hostMayReturn = 75_000;

/** For a host who has left the page. */
export const hostMayReturnAfterLeaving = 30_000;

/**
 * For a guest on a seat of an audio room, counted from the end of their visit: a browser that comes back, or takes a seat,
 * leaves the room for a moment. Whoever only falls silent is still taken for a viewer at first, so that the seat is free
 * after `viewerMayReturn` and these ten seconds: nearly a minute.
 */
export const seatIsKept = 10_000;
