import { ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import { readInstant } from '../../data/instant.ts';
import { eventId, type JsonMap, jsonList, jsonMap, jsonText, newestEventId } from '../../data/json.ts';
import { randomUuid } from '../../data/uuid.ts';
import { tr } from '../../i18n/locale.ts';
import { LiveMessage } from '../../people/live_message.ts';
import { readableLength } from '../../widgets/readable_characters.ts';
import type { LiveLikeEffect } from '../likes/hearts/live_like_effects.ts';
import { LiveLikeSystemMessage } from '../likes/supreme/host_message.ts';
import type { LiveCore } from '../room/live_core.ts';
import { compareLiveChatMessages } from './chat_sorting.ts';
import { liveChatLimit, normalizeLiveChatText } from './line_length.ts';

const listedLines = 50;
const presenceEntries = 50;

/** While it lasts, the lines of its user may be shown animated. Server times. */
interface PresenceWindow {
  readonly joinedAt: number;
  readonly expiresAt: number;
}

/** The chat lines of one visit to a room: only what was written after the user came in. */
export class RoomChat {
  /** In chat order, the newest last. */
  messages: readonly LiveMessage[] = [];
  sending = false;
  moderation: JsonMap = {};
  /** The newest event that the room's answers have covered; sent back exactly as it stands. */
  after = '0';

  private visitedRoom: string | undefined;
  private floor: bigint | undefined;
  private presence = new Map<string, PresenceWindow>();
  private presenceAt: number | undefined;
  private expiryTimer: ReturnType<typeof setTimeout> | undefined;
  /** A line that was not answered is sent again under the same key, so that it can't appear twice. */
  private unanswered: { text: string; key: string } | undefined;

  /** In which the last line was sent: nobody's words go out under another name. */
  private session: number | undefined;

  constructor(private readonly core: LiveCore) {}

  /** Starts a new visit; without a room the chat ends. */
  visit(roomId?: string): void {
    this.visitedRoom = roomId;
    this.messages = [];
    this.floor = undefined;
    this.after = '0';
    this.presence = new Map();
    this.presenceAt = undefined;
    this.unanswered = undefined;
    clearTimeout(this.expiryTimer);
  }

  /** A rejoin of the same room goes on with the visit. */
  visitIfOther(roomId: string): void {
    if (this.visitedRoom !== roomId) this.visit(roomId);
  }

  /** Only lines above the floor are shown; it is set once a visit, by the join or by the first room object. */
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

  /** Whether this event happened after the user came in. */
  isOfVisit(id: unknown): boolean {
    const number = eventId(id);
    return number !== undefined && this.floor !== undefined && number > this.floor;
  }

  add(message: LiveMessage): void {
    // Arrivals have a stage of their own.
    if (message.type !== 'arrival' && this.isOfVisit(message.id)) this.insert(message);
  }

  /** Puts a line into its place, unless it is listed already. */
  insert(message: LiveMessage): void {
    if (this.messages.some((listed) => listed.id === message.id)) return;
    const place = this.messages.findLastIndex((listed) => compareLiveChatMessages(listed, message) <= 0) + 1;
    this.messages = this.messages.toSpliced(place, 0, message).slice(-listedLines);
  }

  /** The host reads here about the supreme hearts among those that came in. */
  announce(hearts: readonly LiveLikeEffect[]): void {
    const { room } = this.core;
    const isHost = room !== undefined && room.host.id === this.core.userId;
    if (!this.core.isOpen || !isHost || room.ended || this.core.peerId === undefined) return;
    const newest = newestEventId([this.after, ...this.messages.map((message) => message.id)]);
    for (const heart of hearts) {
      if (heart.highlightQueued !== undefined) this.insert(new LiveLikeSystemMessage(heart, newest));
    }
  }

  get muted(): boolean {
    return this.mutedUntil !== undefined;
  }

  /** Server time; nothing for whoever may write. */
  get mutedUntil(): number | undefined {
    const until = readInstant(this.moderation.mutedUntil) ?? 0;
    return until > this.core.serverNow ? until : undefined;
  }

  get canModerate(): boolean {
    return this.core.hosting || this.moderation.canModerate === true;
  }

  canAnimate(message: LiveMessage): boolean {
    const window = this.presence.get(message.user.id);
    if (!this.core.isOpen || this.core.phase !== 'connected' || !window || message.createdAt === undefined)
      return false;
    return message.createdAt >= window.joinedAt && window.expiresAt > this.core.serverNow;
  }

  applyPresence(object: JsonMap): void {
    const serverTime = readInstant(object.serverTime);
    if (!Array.isArray(object.chatPresence) || serverTime === undefined) return;
    // An answer that was overtaken must not bring back what a newer one took away.
    if (this.presenceAt !== undefined && serverTime < this.presenceAt) return;
    this.presenceAt = serverTime;
    this.core.syncClock(serverTime);
    this.presence = new Map();
    for (const entry of jsonList(object.chatPresence).slice(0, presenceEntries).map(jsonMap)) {
      const joinedAt = readInstant(entry.joinedAt);
      const expiresAt = readInstant(entry.expiresAt);
      if (joinedAt === undefined || expiresAt === undefined || expiresAt <= serverTime) continue;
      this.presence.set(jsonText(entry.userId) ?? '', { joinedAt, expiresAt });
    }
    this.schedulePresenceExpiry();
  }

  /**
   * Sends one line. What can't be sent fails with an ApiFailure whose text is for the writer. `follows`: it has waited
   * for the line before it, and goes out also when its writer has left meanwhile.
   */
  async send(text: string, { follows = false } = {}): Promise<void> {
    const { room, api } = this.core;
    const isWanted = this.core.isOpen || (follows && api.sessionGeneration === this.session);
    if (!isWanted || !room || room.ended) throw connectionFailure('Esta sala já foi encerrada.');
    if (this.muted) throw connectionFailure('Seu chat está temporariamente silenciado nesta live.');
    const line = normalizeLiveChatText(text);
    if (this.sending || line === '') return;
    if (readableLength(line) > liveChatLimit) {
      const message = tr('Use no máximo {0} caracteres por mensagem.', [liveChatLimit]);
      throw new ApiFailure(message, 'LIVE_CHAT_TOO_LONG', 400);
    }
    const key = this.keyFor(line);
    this.session = api.sessionGeneration;
    const current = this.core.currentJoin();
    this.sending = true;
    this.core.notify();
    try {
      const answer = await api.request('POST', `/lives/${encodeURIComponent(room.id)}/chat`, {
        body: { text: line, idempotencyKey: key },
      });
      if (this.unanswered?.key === key) this.unanswered = undefined;
      if (!current() || this.core.room?.id !== room.id || this.core.phase === 'ended') return;
      this.applyPresence(answer);
      const message = new LiveMessage(jsonMap(answer.message));
      // Without having joined (the own live runs on another device) the visit begins with the own line.
      const id = eventId(message.id);
      if (id !== undefined) this.setFloor(id - 1n);
      this.add(message);
    } finally {
      this.sending = false;
      this.core.notify();
    }
  }

  private keyFor(line: string): string {
    if (this.unanswered?.text !== line) this.unanswered = { text: line, key: randomUuid() };
    return this.unanswered.key;
  }

  private schedulePresenceExpiry(): void {
    clearTimeout(this.expiryTimer);
    const now = this.core.serverNow;
    let next = Number.POSITIVE_INFINITY;
    for (const [userId, { expiresAt }] of this.presence) {
      if (expiresAt <= now) this.presence.delete(userId);
      else next = Math.min(next, expiresAt);
    }
    if (this.presence.size === 0 || !this.core.isOpen) return;
    // A little after the end, so that the window is surely closed when the list is drawn again.
    this.expiryTimer = setTimeout(
      () => {
        if (!this.core.isOpen) return;
        this.schedulePresenceExpiry();
        this.core.notify();
      },
      next - now + 5,
    );
  }
}
