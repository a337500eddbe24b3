import { maxLiveChatLength } from '../../../contract/text_lengths.ts';
import { ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import { readInstant } from '../../data/instant.ts';
import { eventId, type JsonMap, jsonList, jsonMap, jsonText, newestEventId } from '../../data/json.ts';
import { RetryKey } from '../../data/retry_key.ts';
import { tr } from '../../i18n/locale.ts';
import { LiveMessage } from '../../people/live_message.ts';
import { readableLength } from '../../widgets/readable_characters.ts';
import type { LiveLikeEffect } from '../likes/hearts/live_like_effects.ts';
import { LiveLikeSystemMessage } from '../likes/supreme/host_message.ts';
import type { LiveController } from '../room/live_controller.ts';
import { oneLine } from './chat_draft.ts';
import { compareLiveChatMessages } from './chat_sorting.ts';

const maxMessages = 50;
const maxPresences = 50;

/** While it lasts, the bubbles of this user may be animated. Timestamps of the server's clock. */
interface PresenceWindow {
  readonly joinedAt: number;
  readonly expiresAt: number;
}

/** The chat of one visit to a room. It lists only lines that were written after the user joined. */
export class RoomChat {
  /** Sorted by `compareLiveChatMessages`, the newest last. */
  messages: readonly LiveMessage[] = [];
  sending = false;
  moderation: JsonMap = {};
  /** The room's event cursor, which is sent back unchanged. */
  after = '0';

  private visitedRoom: string | undefined;
  private floor: bigint | undefined;
  private presence = new Map<string, PresenceWindow>();
  private presenceAt: number | undefined;
  private expiryTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly lineKey = new RetryKey();
  /** Whether the session is that of the last sent line. Otherwise a queued line would be sent as another user. */
  private isSameSession = () => false;

  constructor(private readonly controller: LiveController) {}

  /** Starts a new visit, or ends the chat when called without a room. */
  visit(roomId?: string): void {
    this.visitedRoom = roomId;
    this.messages = [];
    this.floor = undefined;
    this.after = '0';
    this.presence = new Map();
    this.presenceAt = undefined;
    this.lineKey.settle();
    clearTimeout(this.expiryTimer);
  }

  /** Rejoining the same room continues the visit. */
  visitIfOther(roomId: string): void {
    if (this.visitedRoom !== roomId) this.visit(roomId);
  }

  /** Only lines with a greater id are shown. It is set once per visit, by the join or by the first room object. */
  setFloor(id: bigint): void {
    this.floor ??= id;
  }

  get hasFloor(): boolean {
    return this.floor !== undefined;
  }

  admit(chatAfter: unknown): void {
    const id = eventId(chatAfter);
    if (id === undefined || this.hasFloor) return;
    this.setFloor(id);
    this.advanceCursor(id);
  }

  advanceCursor(cursor: unknown): void {
    const id = eventId(cursor);
    if (id !== undefined && id > (eventId(this.after) ?? 0n)) this.after = String(id);
  }

  /** Whether the event happened after the user joined. */
  isOfVisit(id: unknown): boolean {
    const number = eventId(id);
    return number !== undefined && this.floor !== undefined && number > this.floor;
  }

  add(message: LiveMessage): void {
    // Entrances are shown over the picture, not in the chat.
    if (message.type !== 'arrival' && this.isOfVisit(message.id)) this.insert(message);
  }

  /** Inserts a line at its place, unless it is listed already. */
  insert(message: LiveMessage): void {
    if (this.messages.some((listed) => listed.id === message.id)) return;
    const place = this.messages.findLastIndex((listed) => compareLiveChatMessages(listed, message) <= 0) + 1;
    this.messages = this.messages.toSpliced(place, 0, message).slice(-maxMessages);
  }

  /** Adds a notice for the host about each new supreme heart. */
  announce(hearts: readonly LiveLikeEffect[]): void {
    const { room } = this.controller;
    const isHost = room !== undefined && room.host.id === this.controller.userId;
    if (!this.controller.isOpen || !isHost || room.ended || this.controller.peerId === undefined) return;
    const newest = newestEventId([this.after, ...this.messages.map((message) => message.id)]);
    for (const heart of hearts) {
      if (heart.highlightQueued !== undefined) this.insert(new LiveLikeSystemMessage(heart, newest));
    }
  }

  get muted(): boolean {
    return this.mutedUntil !== undefined;
  }

  /** A timestamp of the server's clock, or undefined when the user may write. */
  get mutedUntil(): number | undefined {
    const until = readInstant(this.moderation.mutedUntil) ?? 0;
    return until > this.controller.serverNow ? until : undefined;
  }

  get canModerate(): boolean {
    return this.controller.isHosting || this.moderation.canModerate === true;
  }

  canAnimate(message: LiveMessage): boolean {
    const window = this.presence.get(message.user.id);
    if (!this.controller.isOpen || this.controller.phase !== 'connected' || !window || message.createdAt === undefined)
      return false;
    return message.createdAt >= window.joinedAt && window.expiresAt > this.controller.serverNow;
  }

  applyPresence(object: JsonMap): void {
    const serverTime = readInstant(object.serverTime);
    if (!Array.isArray(object.chatPresence) || serverTime === undefined) return;
    // Drops stale responses.
    if (this.presenceAt !== undefined && serverTime < this.presenceAt) return;
    this.presenceAt = serverTime;
    this.controller.syncClock(object.serverTime);
    this.presence = new Map();
    for (const entry of jsonList(object.chatPresence).slice(0, maxPresences).map(jsonMap)) {
      const joinedAt = readInstant(entry.joinedAt);
      const expiresAt = readInstant(entry.expiresAt);
      if (joinedAt === undefined || expiresAt === undefined || expiresAt <= serverTime) continue;
      this.presence.set(jsonText(entry.userId) ?? '', { joinedAt, expiresAt });
    }
    this.schedulePresenceExpiry();
  }

  /**
   * Sends one line. Rejects with an `ApiFailure` whose message is shown to the user. `follows` marks a line that was
   * queued behind another one; it is sent even if the user has left the room meanwhile.
   */
  async send(text: string, { follows = false } = {}): Promise<void> {
    const { room, api } = this.controller;
    const isWanted = this.controller.isOpen || (follows && this.isSameSession());
    if (!isWanted || !room || room.ended) throw connectionFailure('Esta sala já foi encerrada.');
    if (this.muted) throw connectionFailure('Seu chat está temporariamente silenciado nesta live.');
    const line = oneLine(text).trim();
    if (this.sending || line === '') return;
    if (readableLength(line) > maxLiveChatLength) {
      const message = tr('Use no máximo {0} caracteres por mensagem.', [maxLiveChatLength]);
      throw new ApiFailure(message, 'LIVE_CHAT_TOO_LONG', 400);
    }
    this.isSameSession = api.watchSession();
    const isCurrent = this.controller.currentJoin();
    this.sending = true;
    this.controller.notify();
    try {
      const response = await api.request('POST', `/lives/${encodeURIComponent(room.id)}/chat`, {
        body: { text: line, idempotencyKey: this.lineKey.for(line) },
      });
      this.lineKey.settle();
      if (!isCurrent() || this.controller.room?.id !== room.id || this.controller.phase === 'ended') return;
      this.applyPresence(response);
      const message = new LiveMessage(jsonMap(response.message));
      // A host whose live runs on another device hasn't joined, so the visit starts with this line.
      const id = eventId(message.id);
      if (id !== undefined) this.setFloor(id - 1n);
      this.add(message);
    } finally {
      this.sending = false;
      this.controller.notify();
    }
  }

  private schedulePresenceExpiry(): void {
    clearTimeout(this.expiryTimer);
    const now = this.controller.serverNow;
    let next = Number.POSITIVE_INFINITY;
    for (const [userId, { expiresAt }] of this.presence) {
      if (expiresAt <= now) this.presence.delete(userId);
      else next = Math.min(next, expiresAt);
    }
    if (this.presence.size === 0 || !this.controller.isOpen) return;
    // Runs slightly after the expiry, so that the presence has ended when the list renders.
    this.expiryTimer = setTimeout(
      () => {
        if (!this.controller.isOpen) return;
        this.schedulePresenceExpiry();
        this.controller.notify();
      },
      next - now + 5,
    );
  }
}
