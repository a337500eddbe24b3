import { isFinalRefusal } from '../../data/refusal.ts';
import { SerialQueue } from '../../toolkit/serial_queue.ts';

/**
 * Sends the state of the own microphone to the back-end, which decides who is heard and sets the microphone at the next
 * join. Unsent changes are retried, so that a user who muted while offline isn't unmuted by a rejoin.
 */
export class MicrophoneSwitching {
  /** The last change, until the back-end has confirmed or refused it. */
  pending: boolean | undefined;
  private readonly steps = new SerialQueue();

  constructor(private readonly send: (enabled: boolean) => Promise<unknown>) {}

  report(enabled: boolean): Promise<void> {
    this.pending = enabled;
    return this.repeat();
  }

  /** Sends the pending change again. Requests are queued, so that the last change wins. */
  repeat(): Promise<void> {
    return this.steps.run(async () => {
      const enabled = this.pending;
      if (enabled === undefined) return;
      let isSettled = true;
      try {
        await this.send(enabled);
      } catch (error) {
        isSettled = isFinalRefusal(error);
        throw error;
      } finally {
        if (isSettled && this.pending === enabled) this.pending = undefined;
      }
    });
  }
}
