import { expect, test, vi } from 'vitest';
import { Event, type RTCRtpSender, type RtpPacket } from 'werift';
import { adapt } from './adaptation.ts';
import { Downlink } from './downlink.ts';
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

  constructor(private readonly lowestBitrate?: number) {}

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

/** Sends this many packets every half second, of which some are lost. */
function report(downlink: Downlink, packets: number, losses: number[]) {
  let [expected, lost] = [0, 0];
  for (const [index, loss] of losses.entries()) {
    for (let count = 0; count < packets; count++) downlink.sent(1_000);
    expected += packets;
    lost += loss;
    const now = index * 500;
    downlink.read({ ssrc: 1, highestSequence: expected, packetsLost: lost }, now);
    downlink.measure(700_000, now);
  }
}

test('a few packets lost by chance don’t lower the bitrate', () => {
  const downlink = new Downlink();
  report(downlink, 10, Array(20).fill(1));
  expect(downlink.capacity).toBe(Number.POSITIVE_INFINITY);
});

test('the bitrate rises slowly from the lowest one', () => {
  const downlink = new Downlink();
  report(downlink, 40, [0, 0, 20, 20, ...Array(20).fill(0)]);
  expect(downlink.capacity).toBeGreaterThan(700_000);
  expect(downlink.capacity).toBeLessThan(800_000);
});

test('requests for single lost packets are always fulfilled', () => {
  const replaceRTP = vi.fn();
  const sender = { onRtcp: new Event(), onGenericNack: new Event<[{ lost: number[] }]>(), sendRtp() {}, replaceRTP };
  const outlet = new Outlet('video', sender as unknown as RTCRtpSender);
  const source = {};
  const keyFrame = Buffer.from([0x10, 0]);
  const forwarded = vi.spyOn(sender, 'sendRtp');
  for (let sequence = 0; sequence < 300; sequence++) {
    outlet.forward(source, { sequence, timestamp: 0, marker: true, payload: keyFrame });
    const { sequenceNumber } = (forwarded.mock.lastCall as unknown as [RtpPacket])[0].header;
    // werift adds numbers from the messages that follow.
    const others = Array.from({ length: 36 }, (_, index) => (sequenceNumber + 20_000 + index) & 0xffff);
    if (sequence % 30 === 0) sender.onGenericNack.execute({ lost: [sequenceNumber, ...others] });
  }
  expect(replaceRTP).not.toHaveBeenCalled();
});
