import type { OrvikApi } from '../../data/api.ts';
import type { ApiFailure } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import type { GiftPlaybackQueue } from '../../gifts/playing/gift_queue.ts';
import type { SvipArrivalQueue } from '../../svip/arrivals/arrival_queue.ts';
import type { RoomChat } from '../chat/room_chat.ts';
import type { GiftCatalog } from '../gifts/gift_catalog.ts';
import type { LiveLikeEffectFeed } from '../likes/hearts/live_like_effects.ts';
import type { LivePhase } from './live_phase.ts';
import type { LiveRoom } from './live_room.ts';
import type { RoomEnding } from './room_ending.ts';
import type { RoomFacts } from './room_facts.ts';
import type { RoomFeatures } from './room_features.ts';
import type { RoomSync } from './room_sync.ts';
import type { SupportersAndFollowing } from './supporters_and_following.ts';

/** Returns false once a newer join has begun or the live was closed: what was awaited is stale then. */
export type StillCurrent = () => boolean;

/** The result of a successful join. */
export interface JoinedRoom {
  readonly roomId: string;
  readonly peerId: string;
  /** The complete response. `RoomMedia` reads "media", "iceServers" and "live.mediaProvider" from it. */
  readonly response: JsonMap;
  readonly isCurrent: StillCurrent;
}

/**
 * What the parts of a live (chat, media, sync…) may use of their `LiveController`. They may write fields without
 * `readonly`, and call `notify()` afterwards.
 *
 * Asynchronous methods take `currentJoin()` before their first `await` and call it after each one. When it returns
 * false, they release what the `await` returned (a stream, a peer connection, a peer id) and stop.
 */
export interface LiveCore {
  readonly api: OrvikApi;
  readonly userId: string;
  /** Neither closed nor disposed. */
  readonly isOpen: boolean;

  readonly phase: LivePhase;
  /**
   * Changes the phase, and the translated text that is shown with it, such as the reason of a failure. Ignores changes
   * that `nextPhases` doesn't allow, such as an error that arrives after the live has ended.
   */
  changePhase(phase: LivePhase, message?: string): void;
  /** An error of camera or microphone, which is shown for a few seconds, or else the text of the phase. */
  readonly statusMessage: string | undefined;
  /** `GoingLive` sets it to the live that it has created, and clears it when the start fails. */
  room: LiveRoom | undefined;
  isHosting: boolean;
  /** Set from the join response until `leavePeer()`. */
  readonly peerId: string | undefined;
  /** The server's time in milliseconds. The device's own time until the first response. */
  readonly serverNow: number;
  /** Updates `serverNow` from the "serverTime" of a response that has just arrived. */
  syncClock(serverTime: unknown): void;

  currentJoin(): StillCurrent;
  /** Makes every earlier `currentJoin()` return false. Returns the check for the work that follows. */
  invalidateJoins(): StillCurrent;
  notify(): void;
  /** The message of an `ApiFailure`, a fixed text for timeouts, else the fallback. */
  failureMessage(error: unknown, fallback: string): string;

  /**
   * Joins the live in `room`, connects its media and starts syncing. Rejects when a step fails; the caller then changes
   * the phase.
   */
  joinAndConnect(): Promise<void>;
  /** Starts heartbeats, polls and the socket once the media are set up. Never rejects. */
  startRoomSync(isCurrent: StillCurrent): Promise<void>;
  /** Stops heartbeats and polls. The socket stays open until `dropPeer()`. */
  stopRoomSync(): void;

  /** Joins the same live again after a lost connection. Does nothing once the live has ended. */
  reconnect(): Promise<void>;
  /** Stops automatic reconnecting. The user can still reconnect with the button. */
  stopReconnecting(): void;
  /** Fetches missed events at once when the network returns during a live. */
  fetchMissedEvents(): void;
  /**
   * Rejoins if `failure` means that the back-end has dropped this peer. Returns false if it means something else, or if
   * the user hosts a video live, which can't be rejoined.
   */
  recoverPeer(failure: ApiFailure): Promise<boolean>;
  /** Closes the media connection, the socket and all else that belongs to the peer. The camera preview stays on. */
  dropPeer(): Promise<void>;
  /** Stops syncing, drops the peer and tells the back-end, without waiting for the response. */
  leavePeer(): Promise<void>;
  /** Leaves the live. The controller can't be used again. */
  close(): Promise<void>;

  readonly chat: RoomChat;
  readonly facts: RoomFacts;
  readonly sync: RoomSync;
  readonly ending: RoomEnding;
  readonly social: SupportersAndFollowing;
  readonly likeEffects: LiveLikeEffectFeed;
  readonly giftCatalog: GiftCatalog;
  readonly giftPlayback: GiftPlaybackQueue;
  readonly svipArrivals: SvipArrivalQueue;
  readonly features: RoomFeatures;
}
