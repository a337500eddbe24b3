import { expect, test } from 'vitest';
import { Event, type RTCRtpSender } from 'werift';
import { adapt } from './adaptation.ts';
import { Outlet } from './outlet.ts';
import type { Viewer } from './relay.ts';

const tick = 250;
const packetBits = 800;
const best = 2_500_000;

/** A source that sends as much as it may, to viewers whose connections carry a limited bitrate. */
class Simulation {
  rate = best;
  private now = 1_000;
  private readonly lines: { carries: number; viewer: Viewer; expected: number; lost: number; pictures: number }[] = [];
  private readonly lowestBitrate?: number;

  constructor(lowestBitrate?: number) {
    this.lowestBitrate = lowestBitrate;
  }

  join(carries: number) {
    const sender = { onRtcp: new Event(), onGenericNack: new Event(), sendRtp: async () => {} };
    const video = new Outlet('video', sender as unknown as RTCRtpSender);
    const line = { carries, viewer: { video }, expected: 0, lost: 0, pictures: 0 };
    this.lines.push(line);
    return line;
  }

  /** Returns the lowest and the last bitrate of these seconds. */
  run(seconds: number) {
    let lowest = this.rate;
    for (const end = this.now + seconds * 1000; this.now < end; this.now += tick) {
      for (const line of this.lines) this.send(line);
      const source = {
        viewerCame() {},
        viewerLeft() {},
        requestKeyFrame() {},
        lowestBitrate: this.lowestBitrate,
        limitBitrate: (bitrate: number) => {
          this.rate = Math.min(bitrate, best);
        },
      };
      adapt(
        source,
        this.lines.map(({ viewer }) => viewer),
        this.now,
      );
      lowest = Math.min(lowest, this.rate);
    }
    return { lowest, last: this.rate };
  }

  private send(line: (typeof this.lines)[number]): void {
    const { isPaused, downlink } = line.viewer.video!;
    if (isPaused) return;
    const sent = Math.round((this.rate * tick) / 1000 / packetBits);
    const arrived = Math.min(sent, Math.floor((line.carries * tick) / 1000 / packetBits));
    for (let count = 0; count < sent; count++) downlink.sent(packetBits / 8);
    line.expected += sent;
    line.lost += sent - arrived;
    line.pictures += arrived >= sent * 0.95 ? 1 : 0;
    downlink.read({ ssrc: 1, highestSequence: line.expected, packetsLost: line.lost }, this.now);
  }
}

test('a call adapts to the receiver, also when the connection becomes faster again', () => {
  const call = new Simulation(150_000);
  const receiver = call.join(400_000);
  call.run(10);
  receiver.pictures = 0;
  const { lowest, last } = call.run(20);
  expect(lowest).toBeGreaterThan(250_000);
  expect(last).toBeLessThan(450_000);
  expect(receiver.pictures).toBeGreaterThan(70);
  receiver.carries = 10_000_000;
  expect(call.run(90).last).toBe(best);
});

test('a live adapts to a slower viewer, but one who can’t follow the lowest bitrate gets only the sound', () => {
  const live = new Simulation();
  live.join(10_000_000);
  const slow = live.join(1_000_000);
  expect(live.run(20).last).toBeLessThan(1_100_000);
  expect(slow.viewer.video!.isPaused).toBe(false);

  slow.carries = 300_000;
  live.run(20);
  expect(slow.viewer.video!.isPaused).toBe(true);
  // Later tries don't lower the others' quality.
  live.run(60);
  expect(live.run(120).lowest).toBe(best);

  slow.carries = 1_000_000;
  live.run(100);
  slow.pictures = 0;
  live.run(20);
  expect(slow.pictures).toBeGreaterThan(60);
});

test('a moment without connection changes nothing', () => {
  const live = new Simulation();
  const viewer = live.join(10_000_000);
  live.run(5);
  viewer.carries = 0;
  live.run(0.5);
  viewer.carries = 10_000_000;
  expect(live.run(10).lowest).toBe(best);
});
