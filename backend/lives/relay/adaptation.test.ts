/*
 * Tests how the relay picks a bitrate or picture size for each viewer, without a network or real
 * time. `Simulation` moves its own clock in ticks of 250 ms: the host's layers receive data, each
 * viewer's connection loses what it can't carry, and `adapt` reacts to the resulting reports.
 * State carries over from one `run` to the next, so a test changes rates or connections between
 * runs and checks what is shown afterwards. The last tests drive `Downlink` and `Outlet` directly,
 * with hand-made reports, packets and requests.
 */
import { expect, test, vi } from 'vitest';
import {
  Event,
  GenericNack,
  type RTCRtpSender,
  RtcpPacketConverter,
  RtcpReceiverInfo,
  RtcpRrPacket,
  type RtcpTransportLayerFeedback,
  type RtpPacket,
} from 'werift';
import { adapt } from './adaptation.ts';
import { Downlink } from './downlink.ts';
import { Layer } from './layer.ts';
import { Outlet } from './outlet.ts';
import './werift_fixes.ts';

const tick = 250;
/**
 * Packets of 100 bytes. In one tick, the best bitrate makes 781 of them and the small picture 109.
 */
const packetBits = 800;
const best = 2_500_000;
const small = 350_000;

interface Line {
  carries: number;
  /** The share of packets that are lost regardless of the bitrate. */
  loss: number;
  video: Outlet;
  /**
   * `expected` and `lost` are running totals since the viewer joined, as receiver reports contain
   * them. They must not be reset between runs.
   */
  expected: number;
  lost: number;
  /**
   * The number of ticks in which at least 95% of the packets arrived. Tests set it to 0 to leave
   * out the time before.
   */
  pictures: number;
}

/** A call that sends as much as it may, or a live in two sizes, to viewers whose connections carry a limited bitrate. */
class Simulation {
  /** The bitrate of the call or of the large layer. */
  rate = best;
  smallRate = small;
  /** What the picture of a call needs at most. */
  neededRate = best;
  readonly layers: Layer[];
  now = 1_000;
  private readonly lines: Line[] = [];
  private readonly minBitrate?: number;

  constructor(minBitrate?: number) {
    this.minBitrate = minBitrate;
    // A minimum bitrate makes this a call with a single layer, whose bitrate follows the receiver.
    // Without one, it is a live whose two layers keep the bitrates set by the test.
    this.layers = minBitrate ? [new Layer()] : [new Layer('low'), new Layer('high')];
  }

  join(carries: number, loss = 0): Line {
    const sender = { onRtcp: new Event(), onGenericNack: new Event(), sendRtp: async () => {}, replaceRTP() {} };
    const video = new Outlet('video', sender as unknown as RTCRtpSender);
    const line = { carries, loss, video, expected: 0, lost: 0, pictures: 0 };
    this.lines.push(line);
    return line;
  }

  /** Returns the lowest and the last bitrate of these seconds. */
  run(seconds: number) {
    let lowest = this.rate;
    // `now` is kept between runs, so `run(0.25)` is exactly one more tick. In each tick, `adapt`
    // comes last, because it judges what has just been received and reported.
    for (const end = this.now + seconds * 1000; this.now < end; this.now += tick) {
      for (const layer of this.layers) this.receive(layer);
      for (const line of this.lines) this.send(line);
      const source = {
        viewerCame() {},
        viewerLeft() {},
        requestKeyFrame() {},
        layers: this.layers,
        minBitrate: this.minBitrate,
        limitBitrate: (bitrate: number) => {
          // The needed bitrate is applied last and wins over the minimum: with 150,000 as the
          // minimum and 20,000 needed, the call sends 20,000.
          if (this.minBitrate) this.rate = Math.min(Math.max(bitrate, this.minBitrate), this.neededRate);
        },
      };
      adapt(source, this.lines, this.now);
      lowest = Math.min(lowest, this.rate);
    }
    return { lowest, last: this.rate };
  }

  private rateOf(layer?: Layer): number {
    return layer?.rid === 'low' ? this.smallRate : this.rate;
  }

  private receive(layer: Layer): void {
    const rate = this.rateOf(layer);
    if (rate === 0) return;
    layer.arrived((rate * tick) / 8_000, this.now);
    // Data on one layer shows the others that the host is still sending, which is how a layer with
    // a bitrate of 0 is noticed as stopped.
    for (const other of this.layers) if (other !== layer) other.overtaken(this.now);
  }

  private send(line: Line): void {
    const { isPaused, layer, downlink } = line.video;
    if (isPaused) return;
    // Repeated packets take up bandwidth too: with 2 repetitions, the small picture needs
    // 1,050,000 instead of 350,000.
    const rate = this.rateOf(layer) * (1 + downlink.repetitions);
    const sent = Math.round((rate * tick) / 1000 / packetBits);
    // Chance losses and the limit of the connection aren't added up; the stricter one counts. Of
    // 781 packets, a connection of 400,000 lets 125 through, and a loss of 8% on a fast one about
    // 718.
    const arrived = Math.min(sent * (1 - line.loss), Math.floor((line.carries * tick) / 1000 / packetBits));
    for (let count = 0; count < sent; count++) downlink.reports.sent(packetBits / 8, 0, this.now);
    line.expected += sent;
    line.lost += sent - arrived;
    line.pictures += arrived >= sent * 0.95 ? 1 : 0;
    // Packets wait in front of a slow connection before they are lost.
    downlink.reports.queue = sent * (1 - line.loss) > arrived ? 300 : 0;
    downlink.reports.read({ ssrc: 1, highestSequence: line.expected, packetsLost: line.lost }, this.now);
  }
}

test('a call adapts to the receiver, also when the connection becomes faster again', () => {
  const call = new Simulation(150_000);
  const receiver = call.join(400_000);
  call.run(10);
  // Leaves out the ten seconds in which the bitrate settles. The next run has 80 ticks, of which
  // more than 70 must be nearly complete.
  receiver.pictures = 0;
  const { lowest, last } = call.run(20);
  expect(lowest).toBeGreaterThan(250_000);
  expect(last).toBeLessThan(450_000);
  expect(receiver.pictures).toBeGreaterThan(70);
  receiver.carries = 10_000_000;
  expect(call.run(90).last).toBe(best);
});

test('a call continues with the bitrate that the receiver had before the camera was off', () => {
  const call = new Simulation(150_000);
  call.join(700_000);
  call.run(20);
  // With the camera off, 20,000 arrives without loss for a minute. This says nothing about higher
  // bitrates, so the limit found at 700,000 must outlast it.
  call.neededRate = 20_000;
  call.run(60);
  call.neededRate = best;
  expect(call.run(1).last).toBeLessThan(800_000);
});

test('each viewer of a live gets the largest picture that the connection carries, or only the sound', () => {
  const live = new Simulation();
  // The large picture needs 2,500,000 and the small one 350,000, so the second and third
  // connections only carry the small one, and the last carries neither.
  const lines = [10_000_000, 1_000_000, 500_000, 200_000].map((carries) => live.join(carries));
  const shown = () => lines.map(({ video }) => (video.isPaused ? 'sound' : video.layer?.rid));
  live.run(20);
  expect(shown()).toEqual(['high', 'low', 'low', 'sound']);
  // Tries of a larger picture are short and rare.
  for (const line of lines) line.pictures = 0;
  live.run(120);
  // 120 seconds are 480 ticks. The fast viewer may not miss one, and those with the small picture
  // at most 23. The last one is left out below, as ticks with only sound don't count.
  const [fast, ...slow] = lines.map(({ pictures }) => pictures / 480);
  expect(fast).toBe(1);
  for (const share of slow.slice(0, 2)) expect(share).toBeGreaterThan(0.95);

  lines[0]!.carries = 500_000;
  live.run(3);
  expect(shown()[0]).toBe('low');
  for (const line of lines) line.carries = 10_000_000;
  live.run(200);
  expect(shown()).toEqual(['high', 'high', 'high', 'high']);
});

test('losses that don’t depend on the bitrate don’t end the picture', () => {
  for (const stream of [new Simulation(150_000), new Simulation()]) {
    // This connection carries 3,125 packets a tick, far more than the 781 of the best bitrate, so
    // a lower bitrate wouldn't reduce the losses.
    const { video } = stream.join(10_000_000, 0.08);
    for (let second = 0; second < 200; second++) {
      stream.run(1);
      expect(video.isPaused).toBe(false);
    }
  }
});

test('viewers get the small picture while the host’s upload is too slow for the large one', () => {
  const live = new Simulation();
  const { video } = live.join(10_000_000);
  const [low, high] = live.layers;
  live.run(5);
  expect(video.layer).toBe(high);
  // The large layer stops. After four ticks the viewer still waits for it, and after six the small
  // one must have replaced it.
  live.rate = 0;
  live.run(1);
  expect(video.layer).toBe(high);
  live.run(0.5);
  expect(video.layer).toBe(low);
  live.rate = best;
  // A single tick with the large layer is enough to return, as this viewer's connection was never
  // the problem.
  live.run(0.25);
  expect(video.layer).toBe(high);
});

test('slow viewers don’t get the large picture while the small one pauses', () => {
  const live = new Simulation();
  const { video } = live.join(700_000);
  const [low, high] = live.layers;
  live.run(5);
  live.smallRate = 0;
  // The large picture is too much for 700,000, so this viewer waits longer than one with a fast
  // connection: still after 4 seconds, but no longer after 6.
  live.run(4);
  expect(video.layer).toBe(low);
  // It may not come back, and then the last picture would stay.
  live.run(2);
  expect(video.layer).toBe(high);
});

test.each([
  ['the large one starts again', { rate: 0 }],
  ['the camera was off', { rate: 17_000, smallRate: 11_000 }],
])('slow viewers keep the small picture when %s', (_, meanwhile) => {
  const live = new Simulation();
  const lines = [700_000, 10_000_000, 200_000].map((carries) => live.join(carries));
  const shown = () => lines.map(({ video }) => video.layer?.rid);
  live.run(10);
  Object.assign(live, meanwhile);
  live.run(60);
  Object.assign(live, { rate: best, smallRate: small });
  // Looks after every tick for ten seconds, so that even a short switch to the wrong picture is
  // noticed.
  for (let look = 0; look < 40; look++) {
    live.run(0.25);
    expect(shown().slice(0, 2)).toEqual(['low', 'high']);
    // The third connection can't carry the small picture either, so its video may be paused, but
    // it must not try the large one.
    expect(shown()[2]).not.toBe('high');
  }
});

test('a still screen is shown in full size', () => {
  const live = new Simulation();
  // Both layers need so little that their bitrates don't tell how much a moving picture would
  // take.
  Object.assign(live, { rate: 40_000, smallRate: 11_000 });
  live.run(5);
  const viewer = live.join(10_000_000);
  live.run(2);
  expect(viewer.video.layer?.rid).toBe('high');
  viewer.carries = 0;
  live.run(3);
  viewer.carries = 10_000_000;
  live.run(30);
  expect(viewer.video.layer?.rid).toBe('high');
});

test('a viewer for whom the moving picture was too much keeps the small one when nothing moves again', () => {
  const live = new Simulation();
  const still = { rate: 17_000, smallRate: 11_000 };
  Object.assign(live, still);
  live.run(5);
  const { video } = live.join(700_000);
  // The movement begins between two measurements of the bitrate.
  live.run(5.5);
  // For ten seconds, the large picture needs more than three times what this connection carries.
  Object.assign(live, { rate: best, smallRate: small });
  live.run(10);
  Object.assign(live, still);
  // The large layer would now fit with its 17,000, but it would be too much again with the next
  // movement, so the viewer stays with the small one.
  live.run(60);
  expect(video.layer?.rid).toBe('low');
});

test('a viewer gets the large picture soon after the host’s upload has become fast enough for it', () => {
  const live = new Simulation();
  live.rate = 0;
  live.run(5);
  // Joins while only the small layer arrives, so nothing is known yet about how the connection
  // copes with a large picture.
  const { video } = live.join(3_000_000);
  live.run(2);
  live.rate = 1_500_000;
  live.run(5);
  expect(video.layer?.rid).toBe('high');
});

test('a packet that the relay hasn’t received from the host doesn’t look like a queue in front of the viewer', () => {
  const { reports } = new Downlink();
  // Sequence 3 is missing, as if lost on its way from the host. Measuring from 2 meets this gap,
  // which must not count as waiting time.
  for (const sequence of [1, 2, 4, 5]) reports.sent(1_000, sequence, 60_000 + sequence * 10);
  reports.measureQueue(2, 60_060);
  expect(reports.queue).toBe(0);
});

test('a moment without connection changes nothing', () => {
  const live = new Simulation();
  const viewer = live.join(10_000_000);
  live.run(20);
  viewer.carries = 0;
  // Two ticks in which nothing arrives, too short to count as a slow connection.
  live.run(0.5);
  viewer.carries = 10_000_000;
  live.run(1);
  expect(viewer.video.layer?.rid).toBe('high');
});

/** Sends this many packets every half second, of which some are lost. */
function report(downlink: Downlink, packets: number, losses: number[]) {
  // Losses are given for each report but passed on as totals. 40 packets of 1,000 bytes in half a
  // second are 640,000 bits per second.
  let [expected, lost] = [0, 0];
  for (const [index, loss] of losses.entries()) {
    for (let count = 0; count < packets; count++) downlink.reports.sent(1_000, 0, index * 500);
    expected += packets;
    lost += loss;
    const now = index * 500;
    downlink.reports.read({ ssrc: 1, highestSequence: expected, packetsLost: lost }, now);
    downlink.measure(now, 700_000);
  }
}

test('a few packets lost by chance don’t lower the bitrate', () => {
  const downlink = new Downlink();
  // One of ten packets is lost in each of 20 reports. That is 10%, but too few packets to conclude
  // anything, so the capacity stays unlimited.
  report(downlink, 10, Array(20).fill(1));
  expect(downlink.capacity).toBe(Number.POSITIVE_INFINITY);
});

test('the bitrate rises slowly from the lowest one', () => {
  const downlink = new Downlink();
  // Two reports with half of the packets lost bring the capacity down. The ten seconds without
  // loss that follow may raise it by less than 100,000.
  report(downlink, 40, [0, 0, 20, 20, ...Array(20).fill(0)]);
  expect(downlink.capacity).toBeGreaterThan(700_000);
  expect(downlink.capacity).toBeLessThan(800_000);
});

test('requests for single lost packets are always fulfilled', () => {
  const replaceRTP = vi.fn();
  const onGenericNack = new Event<[GenericNack]>();
  const sender = { onRtcp: new Event(), onGenericNack, sendRtp: vi.fn<(packet: RtpPacket) => void>(), replaceRTP };
  const outlet = new Outlet('video', sender as unknown as RTCRtpSender);
  const source = {};
  // Browsers send a request together with other messages.
  const report = new RtcpRrPacket({ ssrc: 1, reports: Array(5).fill(new RtcpReceiverInfo({ ssrc: 2 })) }).serialize();
  const request = (first: number) => {
    // Sequence numbers have 16 bits, so 65,535 is followed by 0. The last expectation checks that
    // such a request survives being written and parsed.
    const lost = [first, (first + 1) & 0xffff];
    const nack = new GenericNack({ senderSsrc: 1, mediaSourceSsrc: 2, lost }).serialize();
    const [message] = RtcpPacketConverter.deSerialize(Buffer.concat([nack, report])) as RtcpTransportLayerFeedback[];
    return message!.feedback as GenericNack;
  };
  // Viewers ask for the numbers that the outlet has sent, so these are read from the sent packet
  // and not from the source's `sequence`.
  const latest = () => sender.sendRtp.mock.lastCall![0].header.sequenceNumber;
  const forward = (from: number, onPacket?: () => void) => {
    for (let sequence = from; sequence < from + 300; sequence++) {
      outlet.forward(source, { sequence, timestamp: 0, marker: true, payload: Buffer.from([0x10, 0]) });
      if (sequence % 30 === 29) onGenericNack.execute(request(latest()));
      onPacket?.();
    }
  };
  forward(0);
  expect(replaceRTP).not.toHaveBeenCalled();
  // Browsers repeat requests that weren't fulfilled because too many packets were lost at once.
  const lost = Array.from({ length: 50 }, (_, back) => (latest() - back) & 0xffff);
  const requestMany = () => onGenericNack.execute({ senderSsrc: 1, lost } as GenericNack);
  requestMany();
  // The same 50 packets are requested again after each of 300 packets, 301 times in all, but
  // `replaceRTP` may only be called for the first.
  forward(300, requestMany);
  expect(replaceRTP).toHaveBeenCalledOnce();
  expect(request(65_535).lost).toEqual([65_535, 0]);
});

test('a key frame isn’t repeated as a whole while a larger picture is tried', () => {
  const handleRtcpPacket = vi.fn();
  const sender = {
    onRtcp: new Event(),
    onGenericNack: new Event(),
    sendRtp: vi.fn(),
    replaceRTP() {},
    handleRtcpPacket,
  };
  const outlet = new Outlet('video', sender as unknown as RTCRtpSender);
  const source = {};
  outlet.downlink.repetitions = 15;
  const repeated = (packets: number, timestamp: number) => {
    // Each picture is counted on its own.
    handleRtcpPacket.mockClear();
    for (let index = 0; index < packets; index++) {
      const payload = Buffer.from([index === 0 ? 0x10 : 0, 0]);
      outlet.forward(source, { sequence: timestamp + index, timestamp, marker: index === packets - 1, payload });
    }
    return handleRtcpPacket.mock.calls.length;
  };
  // The sequences 100 to 139 and 140 to 142 follow each other without a gap. A key frame of 40
  // packets leads to only 4 calls and one of 3 packets to 3, so repeats don't grow in step with
  // the size.
  expect([repeated(40, 100), repeated(3, 140)]).toEqual([4, 3]);
});
