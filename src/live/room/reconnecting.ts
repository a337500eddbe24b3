import { logFailure } from '../../toolkit/step_log.ts';
import type { LiveController } from './live_controller.ts';
import type { LivePhase } from './live_phase.ts';

const retryDelays = [1_000, 3_000, 8_000, 15_000, 30_000];

/**
 * Reconnects automatically when a live that was playing fails: with backoff, and at once when the network or the tab
 * returns. It stops after the last delay or when the back-end refuses; the button in the room still works.
 */
export class Reconnecting {
  private attempts = 0;
  private hasPlayed = false;
  private refused = false;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly controller: LiveController) {}

  start(): void {
    addEventListener('online', this.onOnline);
    document.addEventListener('visibilitychange', this.onReturn);
  }

  reset(): void {
    this.hasPlayed = false;
    this.refused = false;
    this.attempts = 0;
  }

  stop(): void {
    clearTimeout(this.timer);
    removeEventListener('online', this.onOnline);
    document.removeEventListener('visibilitychange', this.onReturn);
  }

  /** Stops retrying: another join would be refused too, or would disconnect the user's other window. */
  giveUp(): void {
    this.refused = true;
  }

  phaseChanged(phase: LivePhase): void {
    clearTimeout(this.timer);
    if (phase === 'connected') {
      this.hasPlayed = true;
      this.refused = false;
      this.attempts = 0;
    } else if (phase === 'failed' && this.hasPlayed && !this.refused && this.attempts < retryDelays.length) {
      this.timer = setTimeout(() => this.reconnect(), retryDelays[this.attempts++]);
    }
  }

  private readonly onOnline = () => {
    if (this.controller.phase === 'failed') this.tryAnew();
    else this.controller.fetchMissedEvents();
  };

  private readonly onReturn = () => {
    if (document.visibilityState === 'visible' && this.controller.phase === 'failed') this.tryAnew();
  };

  private tryAnew(): void {
    if (this.refused) return;
    this.attempts = 0;
    this.reconnect();
  }

  private reconnect(): void {
    this.controller.reconnect().catch(logFailure('live: not joined again'));
  }
}
