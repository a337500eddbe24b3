import { randomUUID } from 'node:crypto';
import type { Text } from '../i18n/phrases.ts';
import { Records } from '../restart/records.ts';

interface Notice {
  id: string;
  type: string;
  title: Text | null;
  body: Text | null;
  createdAt: string;
  readAt: string | null;
  data: Record<string, unknown>;
  /** Only the newest notification with the same type and `about` is kept. */
  about?: string;
}

export interface NoticeDetails {
  type: string;
  about?: string;
  title?: Text;
  body?: Text;
  data?: Record<string, unknown>;
  createdAt?: string;
  readAt?: string;
}

const maxNotices = 100;

/** Each user's notifications, newest first. */
export class Notices {
  readonly byPerson = new Records<Notice[]>();

  constructor(private readonly now: () => string) {}

  of(personId: string): Notice[] {
    return this.byPerson.get(personId) ?? [];
  }

  add(personId: string, details: NoticeDetails): Notice {
    const notice: Notice = {
      title: null,
      body: null,
      readAt: null,
      data: {},
      createdAt: this.now(),
      ...details,
      id: randomUUID(),
    };
    const { type, about } = notice;
    const others = this.of(personId).filter((other) => !about || other.about !== about || other.type !== type);
    const all = [notice, ...others].sort((a, b) => b.createdAt.localeCompare(a.createdAt));
    this.byPerson.set(personId, all.slice(0, maxNotices));
    return notice;
  }

  /** Returns false if the user has no such notification. */
  markRead(personId: string, id: string): boolean {
    const notice = this.of(personId).find((candidate) => candidate.id === id);
    if (!notice) return false;
    notice.readAt ??= this.now();
    this.byPerson.touch(personId);
    return true;
  }

  remove(personId: string): void {
    this.byPerson.delete(personId);
  }
}
