import { createContext } from 'react';
import { Notifier } from '../../toolkit/notifier.ts';
import { prefersStillness } from '../../toolkit/screen_settings.ts';
import type { LiveLikeStyle } from '../like_feed.ts';
import { ownHeartLife } from './heart_flight.ts';

const mostInFlight = 30;

export interface OwnLike {
  /** Counts up; it gives each heart a way of its own. */
  readonly number: number;
  readonly style: LiveLikeStyle;
  readonly releasedAt: number;
}

/** Hearts of the person's own taps. They fly at once, whatever the connection does. */
export class OwnLikes extends Notifier {
  private hearts: readonly OwnLike[] = [];
  private count = 0;

  release(style: LiveLikeStyle): void {
    if (prefersStillness()) return;
    const now = performance.now();
    const heart = { number: this.count++, style, releasedAt: now };
    this.hearts = [...this.inFlight(now), heart].slice(-mostInFlight);
    this.notify();
  }

  inFlight(now: number): readonly OwnLike[] {
    this.hearts = this.hearts.filter(({ number, releasedAt }) => now - releasedAt < ownHeartLife(number));
    return this.hearts;
  }
}

/** Where the like button lets its hearts go; it is no less a button where nothing catches them. */
export const OwnLikesContext = createContext<OwnLikes | undefined>(undefined);
