/*
 * Keeps a capped list of notifications for each user, sorted from newest to oldest. Adding one
 * fills in defaults, drops an older one that it replaces, sorts and cuts the list, then stores it
 * as a whole. Marking as read changes an entry in place instead, and so has to report the change
 * to the records itself.
 */
import { randomUUID } from 'node:crypto';
import type { Text } from '../i18n/phrases.ts';
import { Records } from '../restart/records.ts';

interface Notification {
  id: string;
  type: string;
  title: Text | null;
  body: Text | null;
  createdAt: string;
  /**
   * Null means unread.
   */
  readAt: string | null;
  data: Record<string, unknown>;
  /** Only the newest notification with the same type and `about` is kept. */
  about?: string;
}

/**
 * What a caller supplies. `createdAt` and `readAt` are optional so that a notification can be
 * added with an earlier time or as already read.
 */
export interface NotificationDetails {
  type: string;
  about?: string;
  title?: Text;
  body?: Text;
  data?: Record<string, unknown>;
  createdAt?: string;
  readAt?: string;
}

const maxNotifications = 100;

/** Each user's notifications, newest first. */
export class Notifications {
  readonly byPerson = new Records<Notification[]>();

  constructor(private readonly now: () => string) {}

  of(personId: string): Notification[] {
    return this.byPerson.get(personId) ?? [];
  }

  add(personId: string, details: NotificationDetails): Notification {
    // The order matters: `details` override the defaults, and `id` comes last so that they can't
    // set it. A key that is present but undefined also overrides its default.
    const notification: Notification = {
      title: null,
      body: null,
      readAt: null,
      data: {},
      createdAt: this.now(),
      ...details,
      id: randomUUID(),
    };
    const { type, about } = notification;
    // Without `about` nothing is replaced. With it, a second notification of the same type about
    // the same user pushes out the first, read or not, while another type about that user stays.
    const others = this.of(personId).filter((other) => !about || other.about !== about || other.type !== type);
    // ISO times in the same format sort as text. The sort is stable, so on equal times the new one
    // stays in front.
    const all = [notification, ...others].sort((a, b) => b.createdAt.localeCompare(a.createdAt));
    // With 100 stored, the new one makes 101 and the oldest is dropped. That can be the new one
    // itself if its `createdAt` is the earliest.
    this.byPerson.set(personId, all.slice(0, maxNotifications));
    return notification;
  }

  /** Returns false if the user has no such notification. */
  markRead(personId: string, id: string): boolean {
    const notification = this.of(personId).find((candidate) => candidate.id === id);
    if (!notification) return false;
    // Keeps the time of the first reading when the request is repeated.
    notification.readAt ??= this.now();
    this.byPerson.touch(personId);
    return true;
  }

  remove(personId: string): void {
    this.byPerson.delete(personId);
  }
}
