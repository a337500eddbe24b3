import {
  GenericNack,
  PictureLossIndication,
  ReceiverEstimatedMaxBitrate,
  type RTCDtlsTransport,
  RtcpPayloadSpecificFeedback,
  RtcpTransportLayerFeedback,
  type RtpPacket,
} from 'werift';
import { ArrivalFeedback } from './arrival_feedback.ts';
import { LossRepair } from './loss_repair.ts';
import type { MediaKind, MediaPacket } from './media_packet.ts';

/** The payload types and header extensions of a publisher's packets. */
export interface IntakeFormat {
  kinds: Map<number, MediaKind>;
  /** The payload type of retransmitted video packets. */
  repeatedVideo?: number;
  /** The header extension with the transport-wide sequence number. */
  arrivalExtension?: number;
  ssrc: number;
}

const tick = 50;
const repairTick = 20;
const shortestKeyFrameInterval = 400;
/** More than browsers send, in bits per second. */
const highestBitrate = 5_000_000;
/** The browser's limit also includes the sound, and a share for headers and retransmissions. */
const soundBitrate = 80_000;
const overhead = 1.15;

/**
 * Receives a publisher's packets, and sends feedback to its browser: arrival times, lost packets and requests for key
 * frames.
 */
export class Intake {
  private readonly feedback: ArrivalFeedback;
  private readonly repair = new LossRepair();
  private readonly timers: NodeJS.Timeout[];
  private readonly unsubscribe: () => void;
  private mediaSsrc = 0;
  private videoSsrc = 0;
  private isLimited = false;
  private keyFrameAskedAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly transport: RTCDtlsTransport,
    private readonly format: IntakeFormat,
    private readonly deliver: (kind: MediaKind, packet: MediaPacket) => void,
  ) {
    this.feedback = new ArrivalFeedback(format.ssrc);
    this.unsubscribe = transport.onRtp.subscribe((packet) => this.take(packet)).unSubscribe;
    this.timers = [setInterval(() => this.reportArrivals(), tick), setInterval(() => this.reportLosses(), repairTick)];
    for (const timer of this.timers) timer.unref();
  }

  requestKeyFrame(): void {
    const now = performance.now();
    if (!this.videoSsrc || now - this.keyFrameAskedAt < shortestKeyFrameInterval) return;
    this.keyFrameAskedAt = now;
    const feedback = new PictureLossIndication({ senderSsrc: this.format.ssrc, mediaSsrc: this.videoSsrc });
    this.send(new RtcpPayloadSpecificFeedback({ feedback }));
  }

  /** Tells the publisher's browser to send at most this many bits of video per second. */
  limitBitrate(bitrate: number): void {
    if (!this.videoSsrc || (bitrate >= highestBitrate && !this.isLimited)) return;
    this.isLimited = true;
    const total = Math.min(bitrate * overhead + soundBitrate, highestBitrate);
    const brExp = 6;
    const feedback = new ReceiverEstimatedMaxBitrate({
      senderSsrc: this.format.ssrc,
      mediaSsrc: 0,
      ssrcNum: 1,
      brExp,
      brMantissa: Math.round(total / 2 ** brExp),
      ssrcFeedbacks: [this.videoSsrc],
    });
    this.send(new RtcpPayloadSpecificFeedback({ feedback }));
  }

  close(): void {
    this.unsubscribe();
    for (const timer of this.timers) clearInterval(timer);
  }

  private take({ header, payload }: RtpPacket): void {
    const number = header.extensions.find(({ id }) => id === this.format.arrivalExtension)?.payload;
    if (number && number.length >= 2) this.feedback.arrived(number.readUInt16BE());
    this.mediaSsrc ||= header.ssrc;

    const { timestamp, marker } = header;
    if (header.payloadType === this.format.repeatedVideo) {
      // A retransmitted packet has its original sequence number before the payload.
      if (payload.length <= 2) return;
      const sequence = payload.readUInt16BE();
      if (!this.repair.arrived(sequence, performance.now(), true)) return;
      this.deliver('video', { sequence, timestamp, marker, payload: payload.subarray(2) });
      return;
    }
    const kind = this.format.kinds.get(header.payloadType);
    if (!kind) return;
    const sequence = header.sequenceNumber;
    if (kind === 'video') {
      this.videoSsrc = header.ssrc;
      if (!this.repair.arrived(sequence, performance.now())) return;
    }
    this.deliver(kind, { sequence, timestamp, marker, payload });
  }

  private reportArrivals(): void {
    const message = this.feedback.take(this.mediaSsrc);
    if (message) this.send({ serialize: () => message });
  }

  private reportLosses(): void {
    if (!this.repair.waiting) return;
    const lost = this.repair.due(performance.now()).sort((a, b) => a - b);
    if (lost.length === 0) return;
    const feedback = new GenericNack({ senderSsrc: this.format.ssrc, mediaSourceSsrc: this.videoSsrc, lost });
    this.send(new RtcpTransportLayerFeedback({ feedback }));
  }

  private send(message: { serialize(): Buffer }): void {
    if (this.transport.state !== 'connected') return;
    // `sendRtcp` only calls `serialize`, so other objects with this method work too.
    void this.transport.sendRtcp([message as RtcpPayloadSpecificFeedback]).catch(() => {});
  }
}
