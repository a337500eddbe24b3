import { ApiFailure } from '../../data/api_failure.ts';
import { readInstant } from '../../data/instant.ts';
import type { JsonMap } from '../../data/json.ts';
import { isGone } from '../../data/refusal.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { LiveController, StillCurrent } from './live_controller.ts';

const pollInterval = 3_000;
const heartbeatInterval = 10_000;
/** After a longer time without a response, the user was away: the network was lost, or the device slept. */
const maxSilence = 15_000;
/** A user who was away still sees gifts of this age, because the connection may have failed only briefly. */
const newGiftAge = 5_000;

/**
 * Keeps the room up to date. Sends heartbeats at all times, and polls only while the socket is down. `CoalescedTask`
 * doesn't fit here: polls and heartbeats share one queue but are different requests, and a new join must not wait for
 * the request of an earlier one.
 */
export class RoomSync {
  /** False until the first response after a join: the gifts in it are old and must not be played. */
  animateGifts = false;
  /** The back-end's time in the last response, or 0 after the socket was lost. */
  respondedAt = 0;
  /** Polling pauses while the socket is connected. */
  hasSocket = false;

  private pollTimer: ReturnType<typeof setInterval> | undefined;
  private heartbeatTimer: ReturnType<typeof setInterval> | undefined;
  private running: StillCurrent | undefined;
  private pollQueued = false;
  private heartbeatQueued = false;

  constructor(private readonly controller: LiveController) {}

  start(): Promise<void> {
    this.stop();
    this.pollTimer = setInterval(() => {
      if (!this.hasSocket) void this.refresh();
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

  /**
   * Polls once, or sends a heartbeat. Calls made during a request are coalesced into one more of each. Never rejects.
   */
  async refresh({ heartbeat = false } = {}): Promise<void> {
    if (!this.isActive) return;
    // `running` returns false for a request of an earlier join, which must not delay this one.
    if (this.running?.()) {
      if (heartbeat) this.heartbeatQueued = true;
      else this.pollQueued = true;
      return;
    }
    const isCurrent = this.controller.currentJoin();
    this.running = isCurrent;
    try {
      const response = await (heartbeat && this.controller.peerId !== undefined
        ? this.sendHeartbeat(this.controller.peerId)
        : this.poll());
      if (isCurrent()) await this.handleResponse(response);
    } catch (error) {
      logStep(heartbeat ? 'live: heartbeat failed' : 'live: poll failed', error);
      if (isCurrent()) await this.handleFailure(error);
    }
    if (this.running !== isCurrent) return;
    this.running = undefined;
    this.runQueued();
  }

  private get isActive(): boolean {
    return this.controller.isOpen && this.controller.room !== undefined && this.controller.phase !== 'ended';
  }

  private runQueued(): void {
    const { pollQueued, heartbeatQueued } = this;
    this.pollQueued = false;
    this.heartbeatQueued = false;
    if (pollQueued) void this.refresh();
    if (heartbeatQueued) void this.refresh({ heartbeat: true });
  }

  private get path(): string {
    return `/lives/${encodeURIComponent(this.controller.room!.id)}`;
  }

  private poll(): Promise<JsonMap> {
    const { chat, facts, likeEffects } = this.controller;
    const query = new URLSearchParams({ after: chat.after });
    if (facts.giftAfter !== undefined) query.set('giftAfter', facts.giftAfter);
    if (likeEffects.likeAfter !== undefined) query.set('likeAfter', likeEffects.likeAfter);
    return this.controller.api.request('GET', `${this.path}/events?${query}`);
  }

  private sendHeartbeat(peerId: string): Promise<JsonMap> {
    const { chat, facts, likeEffects } = this.controller;
    const cursors = { after: chat.after, giftAfter: facts.giftAfter, likeAfter: likeEffects.likeAfter };
    return this.controller.api.request('POST', `${this.path}/heartbeat`, { body: { peerId, ...cursors } });
  }

  private async handleResponse(response: JsonMap): Promise<void> {
    // Not the device's time, because a response from before an absence may arrive after it.
    const now = readInstant(response.serverTime) ?? this.controller.serverNow;
    const wasAway = now - this.respondedAt > maxSilence;
    this.controller.facts.apply(response, {
      animateGifts: this.animateGifts,
      // Not after a lost socket, which sets `respondedAt` to 0.
      animateArrivals: this.respondedAt > 0,
      giftsSince: wasAway ? now - newGiftAge : 0,
    });
    this.animateGifts = true;
    this.respondedAt = now;
    void this.controller.social.refresh();
    if (this.controller.room?.ended) await this.controller.ending.accept();
    this.controller.notify();
  }

  private async handleFailure(error: unknown): Promise<void> {
    // Anything else, such as a malformed response, says nothing about the room. The next poll or heartbeat tries again.
    if (!(error instanceof ApiFailure)) return;
    if (await this.controller.recoverPeer(error)) return;
    // After a restart the back-end doesn't know the live: it is over, even if its picture still plays.
    if (isGone(error)) {
      await this.controller.ending.accept();
      return;
    }
    if (error.status !== 401 && error.status !== 403) return;
    this.controller.changePhase('failed', error.message);
    await this.controller.close();
    this.controller.notify();
  }
}
