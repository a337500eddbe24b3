import type { OrvikApi } from '../../data/api.ts';
import type { ApiFailure } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import type { LivePhase } from './live_phase.ts';
import type { LiveRoom } from './live_room.ts';
import type { RoomFeatures } from './room_features.ts';

/** Whether the join that was current when the question was made still is, in a live neither closed nor disposed. */
export type StillCurrent = () => boolean;

/** What a join brought. */
export interface JoinedRoom {
  readonly roomId: string;
  readonly peerId: string;
  /** The whole join answer; the media read "media", "iceServers" and "live.mediaProvider" from it. */
  readonly answer: JsonMap;
  readonly current: StillCurrent;
}

/**
 * The `LiveController` as its members see it: which live this is, how it stands, joining and leaving. Fields without
 * `readonly` may be written by the members, followed by `notify()`.
 *
 * One rule for all: take `currentJoin()` before the first wait, ask it after every wait, and give back what the wait
 * brought (a stream, a peer connection, a peer id) when it says no.
 */
export interface LiveCore {
  readonly api: OrvikApi;
  readonly userId: string;
  /** Neither closed nor disposed. */
  readonly isOpen: boolean;

  phase: LivePhase;
  /** Translated text under the phase: why it failed, what is being tried. */
  statusMessage: string | undefined;
  /** Written by a start with the live that it created, and cleared when that start fails. */
  room: LiveRoom | undefined;
  hosting: boolean;
  /** Present from the join answer until the peer is left. */
  readonly peerId: string | undefined;
  /** The server's clock, in milliseconds: the local one plus the last known difference. */
  readonly serverNow: number;
  /** Takes a "serverTime" that has just arrived as the server's present. */
  syncClock(serverTime: number): void;

  currentJoin(): StillCurrent;
  /** Outdates every wait under way and gives the question for what follows. */
  outdateJoins(): StillCurrent;
  notify(): void;
  /** An ApiFailure's own text, the text for a time-out (any error named "TimeoutError"), else the fallback. */
  failureMessage(error: unknown, fallback: string): string;

  /**
   * Joins the live held in `room`, opens its media and starts its synchronisation. The three ways of starting a live
   * end with it. Fails when a step fails; the caller puts the text and the phase.
   */
  joinAndConnect(): Promise<void>;
  /** The last step of opening the media. Done when the first answer is in; never fails. */
  startRoomSync(current: StillCurrent): Promise<void>;
  /** No more polls and heartbeats (the socket goes with the peer). */
  stopRoomSync(): void;

  /** Joins the same live again after it was lost; does nothing where that isn't possible. */
  reconnect(): Promise<void>;
  /** Only somebody's own wish leads back into a room that was lost now. */
  stayAway(): void;
  /** The network is back while the room stands: asks for what was missed. */
  catchUp(): void;
  /** The back-end doesn't know this peer any more. False when nothing can be done about it from here. */
  recoverPeer(failure: ApiFailure): Promise<boolean>;
  /** Gives up everything that belongs to the joined peer (likes, socket, connection), keeps the local preview. */
  dropPeer(): Promise<void>;
  /** `stopRoomSync`, `dropPeer`, and tells the back-end without waiting for its answer. */
  leavePeer(): Promise<void>;
  /** Leaves for good. */
  close(): Promise<void>;

  readonly features: RoomFeatures;
}
