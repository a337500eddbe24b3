import { logFailure } from '../../toolkit/step_log.ts';
import type { LiveCore } from './live_core.ts';
import type { LivePhase } from './live_phase.ts';

const delays = [1_000, 3_000, 8_000, 15_000, 30_000];

/**
 * Brings a viewer back by itself when a live that was playing is lost, and at once when the network or the viewer
 * returns. It gives up after a few attempts, or when the back-end refuses; the room's own button always works.
 */
export class Reconnecting {
  private attempts = 0;
  private hasPlayed = false;
  private refused = false;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly core: LiveCore) {}

  /** For as long as the controller is in a room. */
  start(): void {
    addEventListener('online', this.onOnline);
    document.addEventListener('visibilitychange', this.onReturn);
  }

  /** Another room: what happened in the last one says nothing about it. */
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

  /** A join was refused and would only be refused again, or would take the room from another window. */
  giveUp(): void {
    this.refused = true;
  }

  phaseChanged(phase: LivePhase): void {
    clearTimeout(this.timer);
    if (phase === 'connected') {
      this.hasPlayed = true;
      this.refused = false;
      this.attempts = 0;
    } else if (phase === 'failed' && this.hasPlayed && !this.refused && this.attempts < delays.length) {
      this.timer = setTimeout(() => this.reconnect(), delays[this.attempts++]);
    }
  }

  private readonly onOnline = () => {
    if (this.core.phase === 'failed') this.tryAnew();
    else this.core.catchUp();
  };

  private readonly onReturn = () => {
    if (document.visibilityState === 'visible' && this.core.phase === 'failed') this.tryAnew();
  };

  private tryAnew(): void {
    if (this.refused) return;
    this.attempts = 0;
    this.reconnect();
  }

  private reconnect(): void {
    this.core.reconnect().catch(logFailure('live: not joined again'));
  }
}
