import { sequenceDistance } from './media_packet.ts';

interface Loss {
  dueAt: number;
  tries: number;
}

/** The first wait allows for packets in the wrong order. The later ones leave time for the retransmission. */
const waits = [10, 70, 130, 250];
const maxGap = 200;

/** Detects missing packets, and when to request them again. */
export class LossRepair {
  private readonly losses = new Map<number, Loss>();
  private highest?: number;

  get waiting(): boolean {
    return this.losses.size > 0;
  }

  /** Returns false for duplicates. Browsers repeat old packets to probe the bandwidth. */
  arrived(sequence: number, now: number, repeated = false): boolean {
    const step = this.highest === undefined ? 1 : sequenceDistance(this.highest, sequence);
    if (step <= 0) return this.losses.delete(sequence);
    if (repeated) return false;
    if (this.highest !== undefined && step <= maxGap) {
      for (let back = 1; back < step; back++) {
        this.losses.set((sequence - back) & 0xffff, { dueAt: now + waits[0]!, tries: 0 });
      }
    }
    this.highest = sequence;
    return true;
  }

  /** Returns the sequence numbers to request now. */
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
