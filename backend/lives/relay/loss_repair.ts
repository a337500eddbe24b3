import { sequenceDistance } from './media_packet.ts';

interface Loss {
  dueAt: number;
  tries: number;
}

/** The first wait lets packets that only changed places arrive; the later ones leave time for the answer. */
const waits = [10, 70, 130, 250];
const longestGap = 200;

/** Finds out which packets are missing and when to ask for them again. */
export class LossRepair {
  private readonly losses = new Map<number, Loss>();
  private highest?: number;

  get waiting(): boolean {
    return this.losses.size > 0;
  }

  /** False when the packet is here already: browsers repeat old ones to try out the connection. */
  arrived(sequence: number, now: number, repeated = false): boolean {
    const step = this.highest === undefined ? 1 : sequenceDistance(this.highest, sequence);
    if (step <= 0) return this.losses.delete(sequence);
    if (repeated) return false;
    if (this.highest !== undefined && step <= longestGap) {
      for (let back = 1; back < step; back++) {
        this.losses.set((sequence - back) & 0xffff, { dueAt: now + waits[0]!, tries: 0 });
      }
    }
    this.highest = sequence;
    return true;
  }

  /** The sequence numbers to ask for now. */
  due(now: number): number[] {
    const due: number[] = [];
    for (const [sequence, loss] of this.losses) {
      if (loss.dueAt > now) continue;
      if (loss.tries === waits.length) {
        this.losses.delete(sequence);
        continue;
      }
      due.push(sequence);
      loss.tries += 1;
      loss.dueAt = now + (waits[loss.tries] ?? waits.at(-1)!);
    }
    return due;
  }
}
