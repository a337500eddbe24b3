import { sequenceDistance } from './media_packet.ts';

const packetsInChunk = 7;
const ticksInReference = 256; // 64 ms in steps of 250 µs
const maxPackets = 700;

/**
 * Tells a sender when each of its packets arrived (transport-wide congestion control). Browsers use this to estimate
 * the available bitrate. Without it, a host's video stays at a few hundred kbit/s.
 */
export class ArrivalFeedback {
  private readonly arrivals = new Map<number, number>();
  private next?: number;
  private count = 0;

  constructor(
    private readonly senderSsrc: number,
    private readonly now: () => number = () => performance.now(),
  ) {}

  arrived(sequence: number): void {
    if (!this.arrivals.has(sequence)) this.arrivals.set(sequence, Math.floor(this.now() * 4));
  }

  /** Builds the RTCP message about all packets since the last one. */
  take(mediaSsrc: number): Buffer | undefined {
    if (this.arrivals.size === 0) return undefined;
    const numbers = [...this.arrivals.keys()].sort((a, b) => sequenceDistance(b, a));
    const last = numbers.at(-1)!;
    let base = numbers[0]!;
    // Packets that were lost between two messages are reported in the second one.
    const gap = this.next === undefined ? 0 : sequenceDistance(this.next, base);
    if (gap > 0 && gap < maxPackets) base = this.next!;
    // Numbers that a manipulated client has scattered have no order, so the last one can be before the first.
    const total = Math.max(1, Math.min(sequenceDistance(base, last) + 1, maxPackets));

    const reference = Math.floor(this.arrivals.get(numbers[0]!)! / ticksInReference);
    let time = reference * ticksInReference;
    const symbols: number[] = [];
    const deltas: number[] = [];
    for (let index = 0; index < total; index++) {
      const arrival = this.arrivals.get((base + index) & 0xffff);
      if (arrival === undefined) {
        symbols.push(0);
        continue;
      }
      const delta = Math.max(-0x8000, Math.min(0x7fff, arrival - time));
      time += delta;
      if (delta >= 0 && delta <= 0xff) {
        symbols.push(1);
        deltas.push(delta);
      } else {
        symbols.push(2);
        deltas.push((delta >> 8) & 0xff, delta & 0xff);
      }
    }
    this.arrivals.clear();
    this.next = (last + 1) & 0xffff;
    return this.message(mediaSsrc, base, total, reference, symbols, deltas);
  }

  private message(
    mediaSsrc: number,
    base: number,
    total: number,
    reference: number,
    symbols: number[],
    deltas: number[],
  ): Buffer {
    const chunks = Math.ceil(symbols.length / packetsInChunk);
    const used = 20 + chunks * 2 + deltas.length;
    const size = Math.ceil(used / 4) * 4;
    const message = Buffer.alloc(size);
    const padding = size - used;
    message[0] = 0x80 | (padding > 0 ? 0x20 : 0) | 15;
    message[1] = 205;
    message.writeUInt16BE(size / 4 - 1, 2);
    message.writeUInt32BE(this.senderSsrc >>> 0, 4);
    message.writeUInt32BE(mediaSsrc >>> 0, 8);
    message.writeUInt16BE(base, 12);
    message.writeUInt16BE(total, 14);
    message.writeUIntBE(reference & 0xffffff, 16, 3);
    message[19] = this.count;
    this.count = (this.count + 1) & 0xff;
    for (let chunk = 0; chunk < chunks; chunk++) {
      let word = 0xc000;
      for (let place = 0; place < packetsInChunk; place++) {
        word |= (symbols[chunk * packetsInChunk + place] ?? 0) << (12 - place * 2);
      }
      message.writeUInt16BE(word, 20 + chunk * 2);
    }
    Buffer.from(deltas).copy(message, 20 + chunks * 2);
    if (padding > 0) message[size - 1] = padding;
    return message;
  }
}
