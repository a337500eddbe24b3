import { expect, test } from 'vitest';
import {
  RtcpPacketConverter,
  type RtcpTransportLayerFeedback,
  type StatusVectorChunk,
  type TransportWideCC,
} from 'werift';
import { ArrivalFeedback } from './arrival_feedback.ts';
import { LossRepair } from './loss_repair.ts';

test('a sender learns when each packet arrived, also when sequence numbers wrap around', () => {
  let now = 1000;
  const feedback = new ArrivalFeedback(1, () => now);
  const reported = (arrivals: [number, number][]) => {
    for (const [sequence, at] of arrivals) {
      now = at;
      feedback.arrived(sequence);
    }
    const [packet] = RtcpPacketConverter.deSerialize(feedback.take(2)!) as RtcpTransportLayerFeedback[];
    const report = packet!.feedback as TransportWideCC;
    const symbols = (report.packetChunks as StatusVectorChunk[]).flatMap(({ symbolList }) => symbolList);
    const results = symbols
      .slice(0, report.packetStatusCount)
      .map((symbol, index) => [(report.baseSequenceNumber + index) & 0xffff, symbol > 0]);
    return { results, deltas: report.recvDeltas.map(({ delta }) => delta) };
  };
  const first = reported([
    [65_534, 1000],
    [65_535, 1010],
    [1, 1090],
  ]);
  expect(first.results).toEqual([
    [65_534, true],
    [65_535, true],
    [0, false],
    [1, true],
  ]);
  expect(first.deltas.slice(1)).toEqual([10_000, 80_000]);
  expect(reported([[3, 1100]]).results).toEqual([
    [2, false],
    [3, true],
  ]);
});

test('scattered sequence numbers, which have no order, are reported without an error', () => {
  const feedback = new ArrivalFeedback(1);
  for (const sequence of [0, 25_000, 50_000]) feedback.arrived(sequence);
  expect(RtcpPacketConverter.deSerialize(feedback.take(2)!)).toHaveLength(1);
});

test('missing packets are requested a few times, and repeated ones are used once', () => {
  const repair = new LossRepair();
  for (const sequence of [65_533, 65_534, 1]) expect(repair.arrived(sequence, 0)).toBe(true);
  expect(repair.due(5)).toEqual([]);
  expect(repair.due(10).sort()).toEqual([0, 65_535]);
  expect(repair.due(20)).toEqual([]);
  expect(repair.arrived(65_535, 30, true)).toBe(true);
  expect(repair.arrived(65_535, 31, true)).toBe(false);
  expect(repair.arrived(1, 32, true)).toBe(false);
  const asked = Array.from({ length: 200 }, (_, step) => repair.due(80 + step * 10)).flat();
  expect(asked).toEqual([0, 0, 0]);
  expect(repair.waiting).toBe(false);
});
