import { expect, test, vi } from 'vitest';
import { Event, type RTCDtlsTransport, type RTCRtpSender, RtpHeader, RtpPacket } from 'werift';
import { Intake } from './intake.ts';
import { Layer } from './layer.ts';
import type { MediaKind } from './media_packet.ts';
import { Outlet } from './outlet.ts';

const [video, retransmitted, ridExtension] = [96, 97, 10];

test('packets belong to the layer that the browser has named in the first ones, also when they are retransmitted', () => {
  const onRtp = new Event<[RtpPacket]>();
  const layers = [new Layer('low'), new Layer('high')];
  const kinds = new Map<number, MediaKind>([[video, 'video']]);
  const format = { kinds, repeatedVideo: retransmitted, layerExtensions: [ridExtension], layers, ssrc: 1 };
  const received: [string | undefined, number][] = [];
  const intake = new Intake({ onRtp, state: 'new' } as unknown as RTCDtlsTransport, format, ({ sequence }, layer) =>
    received.push([layer?.rid, sequence]),
  );
  const send = (
    payloadType: number,
    ssrc: number,
    sequenceNumber: number,
    rid?: string,
    payload = Buffer.from([0x10]),
  ) => {
    const extensions = rid ? [{ id: ridExtension, payload: Buffer.from(rid) }] : [];
    onRtp.execute(new RtpPacket(new RtpHeader({ payloadType, ssrc, sequenceNumber, extensions }), payload));
  };
  send(video, 7, 500, 'high');
  send(video, 5, 100, 'low');
  send(video, 7, 502);
  send(retransmitted, 8, 1, 'high', Buffer.from([501 >> 8, 501 & 0xff, 0x10]));
  send(video, 5, 101);
  send(video, 6, 1, 'unknown');
  expect(received).toEqual([
    ['high', 500],
    ['low', 100],
    ['high', 502],
    ['high', 501],
    ['low', 101],
  ]);
  intake.close();
});

test.each([
  ['video', 1_000, 1_875],
  ['video', 1, 3_750],
  ['audio', 1_000, 125],
  ['audio', 1, 250],
] as const)(
  'of far more %s than browsers send, in packets of %i bytes, only %i a second are forwarded',
  (kind, size, expected) => {
    vi.spyOn(performance, 'now').mockReturnValue(5_000);
    const onRtp = new Event<[RtpPacket]>();
    const payloadType = 96;
    let forwarded = 0;
    const intake = new Intake(
      { onRtp, state: 'new' } as unknown as RTCDtlsTransport,
      { kinds: new Map([[payloadType, kind]]), layerExtensions: [], layers: [new Layer()], ssrc: 1 },
      () => {
        forwarded += 1;
      },
    );
    for (let sequenceNumber = 0; sequenceNumber < 5_000; sequenceNumber++) {
      onRtp.execute(new RtpPacket(new RtpHeader({ payloadType, ssrc: 7, sequenceNumber }), Buffer.alloc(size)));
    }
    expect(forwarded).toBe(expected);
    intake.close();
    vi.restoreAllMocks();
  },
);

test('after a change of the layer, the browser still receives one continuous video', () => {
  const sendRtp = vi.fn<(packet: RtpPacket) => Promise<void>>(async () => {});
  const sender = { onRtcp: new Event(), onGenericNack: new Event(), sendRtp, replaceRTP() {} };
  const outlet = new Outlet('video', sender as unknown as RTCRtpSender);
  const [low, high] = [new Layer('low'), new Layer('high')];
  /** The VP8 payload of a picture with its number and that of the last one on which others depend. */
  const payload = (picture: number, base: number, isKeyFrame: boolean) =>
    Buffer.from([0x90, 0xc0, 0x80 | (picture >> 8), picture & 0xff, base, isKeyFrame ? 0 : 1]);
  const forward = (layer: Layer, number: number, isKeyFrame = false) => {
    const timestamp = (layer === low ? 1e6 : 9e8) + number * 3000;
    const media = payload((number + 0x7ffe) & 0x7fff, number & 0xff, isKeyFrame);
    outlet.forward(layer, { sequence: number, timestamp, marker: true, payload: media });
  };
  outlet.select(true, low);
  for (const number of [40, 41, 42]) forward(low, number, number === 40);
  outlet.select(true, high);
  forward(high, 9_000);
  forward(low, 43);
  forward(high, 9_001, true);
  forward(low, 44);
  forward(high, 9_002);

  const sent = sendRtp.mock.calls.map(([{ header, payload: media }]) => ({
    sequence: header.sequenceNumber,
    time: header.timestamp,
    picture: media.readUInt16BE(2) & 0x7fff,
    base: media[4]!,
  }));
  expect(sent).toHaveLength(6);
  for (const [index, { sequence, time, picture, base }] of sent.slice(1).entries()) {
    const before = sent[index]!;
    expect([sequence, picture, base]).toEqual([
      (before.sequence + 1) & 0xffff,
      (before.picture + 1) & 0x7fff,
      (before.base + 1) & 0xff,
    ]);
    expect(time - before.time).toBeGreaterThan(0);
    expect(time - before.time).toBeLessThanOrEqual(3_000);
  }
});
