import { ApiFailure } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import { isGone } from '../../data/refusal.ts';
import type { RoomChat } from '../chat/room_chat.ts';
import type { RoomLikes } from '../likes/like_sending.ts';
import type { LiveRoomCore, StillCurrent } from './live_parts.ts';
import type { RoomEvents } from './room_events.ts';
import type { RoomSocial } from './room_social.ts';

const pollInterval = 3_000;
const heartbeatInterval = 10_000;

/** What the synchronisation asks of the controller. */
export interface SyncedRoom extends LiveRoomCore {
  readonly socketReady: boolean;
  /** The room's state says that it has ended. */
  acceptEnded(): Promise<void>;
  /** The back-end doesn't know this peer any more. False when nothing can be done about it from here. */
  recoverPeer(failure: ApiFailure): Promise<boolean>;
  close(): Promise<void>;
}

export interface SyncedParts {
  readonly chat: RoomChat;
  readonly likes: RoomLikes;
  readonly social: RoomSocial;
  readonly events: RoomEvents;
}

/** Keeps the room current by asking: a poll while the socket is away, and a heartbeat always. */
export class RoomSync {
  /** The first answer after a join or a lost socket tells of gifts that are past; they are not played. */
  animateGifts = false;

  private pollTimer: ReturnType<typeof setInterval> | undefined;
  private heartbeatTimer: ReturnType<typeof setInterval> | undefined;
  private running: StillCurrent | undefined;
  private pollQueued = false;
  private heartbeatQueued = false;

  constructor(
    private readonly room: SyncedRoom,
    private readonly parts: SyncedParts,
  ) {}

  start(): Promise<void> {
    this.stop();
    this.pollTimer = setInterval(() => {
      if (!this.room.socketReady) void this.refresh();
    }, pollInterval);
    this.heartbeatTimer = setInterval(() => void this.refresh({ heartbeat: true }), heartbeatInterval);
    return this.refresh({ heartbeat: true });
  }

  stop(): void {
    clearInterval(this.pollTimer);
    clearInterval(this.heartbeatTimer);
    this.pollQueued = false;
    this.heartbeatQueued = false;
  }

  /** Asks once. Wishes made meanwhile are folded into at most one poll and one heartbeat afterwards. Never fails. */
  async refresh({ heartbeat = false } = {}): Promise<void> {
    if (!this.isAsking) return;
    // One that an earlier join left hanging must not hold up this join.
    if (this.running?.()) {
      if (heartbeat) this.heartbeatQueued = true;
      else this.pollQueued = true;
      return;
    }
    const current = this.room.currentJoin();
    this.running = current;
    try {
      const answer = await (heartbeat && this.room.peerId !== undefined ? this.beat(this.room.peerId) : this.poll());
      if (current()) await this.take(answer);
    } catch (error) {
      if (current()) await this.takeFailure(error);
    }
    if (this.running !== current) return;
    this.running = undefined;
    this.runQueued();
  }

  private get isAsking(): boolean {
    return this.room.isOpen && this.room.room !== undefined && this.room.phase !== 'ended';
  }

  private runQueued(): void {
    const { pollQueued, heartbeatQueued } = this;
    this.pollQueued = false;
    this.heartbeatQueued = false;
    if (pollQueued) void this.refresh();
    if (heartbeatQueued) void this.refresh({ heartbeat: true });
  }

  private get path(): string {
    return `/lives/${encodeURIComponent(this.room.room!.id)}`;
  }

  private poll(): Promise<JsonMap> {
    const { chat, events, likes } = this.parts;
    const query = new URLSearchParams({ after: chat.after });
    if (events.giftAfter !== undefined) query.set('giftAfter', events.giftAfter);
    if (likes.feed.likeAfter !== undefined) query.set('likeAfter', likes.feed.likeAfter);
    return this.room.api.request('GET', `${this.path}/events?${query}`);
  }

  private beat(peerId: string): Promise<JsonMap> {
    const { chat, events, likes } = this.parts;
    const cursors = { after: chat.after, giftAfter: events.giftAfter, likeAfter: likes.feed.likeAfter };
    return this.room.api.request('POST', `${this.path}/heartbeat`, { body: { peerId, ...cursors } });
  }

  private async take(answer: JsonMap): Promise<void> {
    this.parts.events.apply(answer, { animateGifts: this.animateGifts });
    this.animateGifts = true;
    void this.parts.social.refresh();
    if (this.room.room?.ended) await this.room.acceptEnded();
    this.room.notify();
  }

  private async takeFailure(error: unknown): Promise<void> {
    // A lost connection says nothing about the room: the next tick asks again.
    if (!(error instanceof ApiFailure)) return;
    if (await this.room.recoverPeer(error)) return;
    // A back-end that was started anew doesn't know the live: it is over, however well its picture still looks.
    if (isGone(error)) {
      await this.room.acceptEnded();
      return;
    }
    if (error.status !== 401 && error.status !== 403) return;
    this.room.statusMessage = error.message;
    this.room.phase = 'failed';
    await this.room.close();
    this.room.notify();
  }
}
