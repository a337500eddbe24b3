import { frameOf } from '../frames/worn_frames.ts';
import type { Text } from '../i18n/phrases.ts';
import { type Person, publicProfile } from '../people/people.ts';

/** Ids start at the current time, so that clients' cursors stay valid after a restart. */
let lastNumber = 0;

function nextEventNumber(): number {
  lastNumber = Math.max(lastNumber + 1, Date.now());
  return lastNumber;
}

export interface SentGift {
  id: string;
  name: Text;
  diamonds: string;
  quantity: number;
  [detail: string]: unknown;
}

export interface RoomLine {
  id: number;
  type: 'chat' | 'gift' | 'system' | 'arrival';
  text: string;
  person: Person;
  createdAt: string;
  gift?: SentGift;
  /** The level of a member's entrance animation, from 1 to 10. */
  arrivalLevel?: number;
}

type LikeStyle = 'standard' | 'golden' | 'legendary';

export interface LikeEffect {
  id: number;
  style: LikeStyle;
  createdAt: string;
  highlight?: { status: 'activated' | 'queued'; startsAt: string; expiresAt: string };
}

const maxLines = 200;
const maxEffects = 24;
const maxLinesPerResponse = 50;

/** The latest messages, gifts and likes of a live, newest last. */
export class RoomEvents {
  lines: readonly RoomLine[] = [];
  private gifts: RoomLine[] = [];
  private likes: LikeEffect[] = [];
  /** The id of the newest message of any type. */
  cursor = nextEventNumber();
  likeCursor = this.cursor;

  add(line: Omit<RoomLine, 'id'>): RoomLine {
    const numbered = { ...line, id: nextEventNumber() };
    this.cursor = numbered.id;
    this.restore(numbered);
    return numbered;
  }

  addLike(effect: Omit<LikeEffect, 'id'>): LikeEffect {
    const numbered = { ...effect, id: nextEventNumber() };
    this.likeCursor = numbered.id;
    this.likes = [...this.likes, numbered].slice(-maxEffects);
    return numbered;
  }

  /** Adds a line that already has an id. */
  restore(line: RoomLine): void {
    this.lines = [...this.lines, line].slice(-maxLines);
    if (line.type === 'gift') this.gifts = [...this.gifts, line].slice(-maxEffects);
  }

  /** Removes what a user wrote and gave. */
  forget(personId: string): void {
    const isOthers = ({ person }: RoomLine) => person.id !== personId;
    this.lines = this.lines.filter(isOthers);
    this.gifts = this.gifts.filter(isOthers);
  }

  linesAfter(cursor: number): RoomLine[] {
    return this.lines.filter(({ id }) => id > cursor).slice(-maxLinesPerResponse);
  }

  giftsAfter(cursor: number): RoomLine[] {
    return this.gifts.filter(({ id }) => id > cursor);
  }

  likesAfter(cursor: number): LikeEffect[] {
    return this.likes.filter(({ id }) => id > cursor);
  }
}

export function personView(person: Person) {
  return { ...publicProfile(person), frame: frameOf(person), anonymous: false };
}

export function lineView({ id, type, text, person, createdAt, gift, arrivalLevel }: RoomLine) {
  const arrival = arrivalLevel && { arrival: { level: arrivalLevel } };
  return { id: `${id}`, type, text, user: personView(person), createdAt, ...(gift && { gift }), ...arrival };
}

export function likeView(roomId: string, { id, style, createdAt, highlight }: LikeEffect) {
  return { id: `${id}`, roomId, style, createdAt, ...(highlight && { highlight }) };
}
