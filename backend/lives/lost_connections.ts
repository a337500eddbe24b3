/**
 * How long a live waits for lost connections, in milliseconds. Clients send a heartbeat every ten seconds, and a
 * sleeping phone may miss some.
 */

/** For viewers, who are counted until then. */
export const viewerMayReturn = 45_000;

/** For hosts without a heartbeat, for example during a reload. After this, the live ends. */
export const hostMayReturn = 75_000;

/** For hosts who have left the page. */
export const hostMayReturnAfterLeaving = 30_000;

/**
 * For guests on a seat of an audio room, from the end of their visit, because reconnecting or taking a seat ends a
 * visit for a moment. A silent guest's visit only ends after `viewerMayReturn`, so their seat becomes free after nearly
 * a minute.
 */
export const seatIsKept = 10_000;
