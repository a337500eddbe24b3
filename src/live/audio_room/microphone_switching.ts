import { isFinalRefusal } from '../../data/refusal.ts';
import { SerialQueue } from '../../toolkit/serial_queue.ts';

/**
 * What the back-end has yet to hear of the own microphone. It decides who is heard, and gives its own word at the next
 * join: somebody who went silent while the network was away must not come back on air.
 */
export class MicrophoneSwitching {
  /** The last switch, until it has arrived. */
  pending: boolean | undefined;
  private readonly steps = new SerialQueue();

  constructor(private readonly send: (enabled: boolean) => Promise<unknown>) {}

  tell(enabled: boolean): Promise<void> {
    this.pending = enabled;
    return this.repeat();
  }

  /** One after another, so that the last switch is the one that holds. */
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
