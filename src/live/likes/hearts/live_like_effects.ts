import { readInstant } from '../../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonBigInt, jsonList, jsonMap, jsonText } from '../../../data/json.ts';

const shownFor = 8_000;
const clockTolerance = 5_000;
const maxEffects = 12;
const maxSeenIds = 256;

/** `legendary` is the supreme heart, which also highlights the live for 15 minutes. */
export type LiveLikeStyle = 'standard' | 'golden' | 'legendary';

/** A heart that is shown to everybody in the room. */
export interface LiveLikeEffect {
  readonly id: string;
  readonly roomId: string;
  readonly style: LiveLikeStyle;
  readonly createdAt: number;
  /** Set for a supreme heart with a valid highlight: whether the highlight is queued behind another one. */
  readonly highlightQueued: boolean | undefined;
}

function isLikeStyle(value: unknown): value is LiveLikeStyle {
  return value === 'standard' || value === 'golden' || value === 'legendary';
}

export function parseLikeEffect(json: JsonMap): LiveLikeEffect | undefined {
  const id = jsonText(json.id) ?? '';
  const roomId = jsonText(json.roomId) ?? '';
  const createdAt = readInstant(json.createdAt);
  const { style } = json;
  if (!id || id.length > 80 || !roomId || createdAt === undefined || !isLikeStyle(style)) return undefined;
  return { id, roomId, style, createdAt, highlightQueued: style === 'legendary' ? readHighlight(json) : undefined };
}

function readHighlight(json: JsonMap): boolean | undefined {
  const { status, startsAt, expiresAt } = jsonMap(json.highlight);
  const start = readInstant(startsAt);
  const end = readInstant(expiresAt);
  if (start === undefined || end === undefined || end <= start) return undefined;
  return status === 'queued' ? true : status === 'activated' ? false : undefined;
}

/**
 * The hearts of one room. The same heart may come with a poll, over the socket and in the response to the user's own
 * likes. It is accepted once, and only while recent.
 */
export class LiveLikeEffectFeed {
  /** The recent hearts, oldest first. Replaced by a new list whenever it changes. */
  effects: readonly LiveLikeEffect[] = [];
  /** The room's like cursor, which is sent back unchanged. */
  likeAfter: string | undefined;
  /** Incremented by every reset, so that views drop the hearts they are showing. */
  resetCount = 0;

  private roomId: string | undefined;
  private floorId: bigint | undefined;
  private readonly seen = new Set<string>();

  /** Starts a new visit. Without a room, no hearts are accepted. */
  reset({ roomId, after }: { roomId?: string; after?: unknown } = {}): void {
    this.roomId = roomId;
    this.likeAfter = jsonText(after);
    this.floorId = jsonBigInt(this.likeAfter);
    this.effects = [];
    this.seen.clear();
    this.resetCount++;
  }

  /** Returns the hearts that are new. `now` is the server's time. */
  observe(incoming: readonly unknown[], now: number): LiveLikeEffect[] {
    const fresh = this.effects.filter((effect) => now - effect.createdAt <= shownFor);
    const admitted: LiveLikeEffect[] = [];
    for (const entry of incoming) {
      const effect = isJsonMap(entry) ? parseLikeEffect(entry) : undefined;
      if (!effect || !this.admits(effect, now)) continue;
      this.remember(effect.id);
      admitted.push(effect);
    }
    if (admitted.length > 0 || fresh.length < this.effects.length) {
      this.effects = [...fresh, ...admitted].slice(-maxEffects);
    }
    return admitted;
  }

  /**
   * Takes the hearts and the cursor of a room object. If the join gave no cursor, the hearts of the first room object
   * are skipped, because they may be older than the visit.
   */
  snapshot(room: JsonMap, now: number): LiveLikeEffect[] {
    const admitted =
      this.likeAfter !== undefined && Array.isArray(room.likeEffects)
        ? this.observe(jsonList(room.likeEffects), now)
        : [];
    this.advanceCursor(jsonText(room.likeCursor));
    return admitted;
  }

  private advanceCursor(cursor: string | undefined): void {
    if (cursor === undefined) return;
    const held = jsonBigInt(this.likeAfter);
    const next = jsonBigInt(cursor);
    if (held !== undefined && next !== undefined && next < held) return;
    this.likeAfter = cursor;
    if (held === undefined) this.floorId = next;
  }

  private admits(effect: LiveLikeEffect, now: number): boolean {
    if (effect.roomId !== this.roomId || this.seen.has(effect.id)) return false;
    const id = jsonBigInt(effect.id);
    if (id !== undefined && this.floorId !== undefined && id <= this.floorId) return false;
    const age = now - effect.createdAt;
    return age <= shownFor && age >= -clockTolerance;
  }

  private remember(id: string): void {
    this.seen.add(id);
    if (this.seen.size <= maxSeenIds) return;
    let smallest: { id: string; number: bigint } | undefined;
    for (const seen of this.seen) {
      const number = jsonBigInt(seen);
      if (number === undefined) {
        this.seen.delete(seen);
        return;
      }
      if (!smallest || number < smallest.number) smallest = { id: seen, number };
    }
    if (!smallest) return;
    this.seen.delete(smallest.id);
    // Raises the minimum id, so that a forgotten heart can't be accepted again.
    if (this.floorId === undefined || smallest.number > this.floorId) this.floorId = smallest.number;
  }
}
