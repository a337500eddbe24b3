import {
  GenericNack,
  PictureLossIndication,
  ReceiverEstimatedMaxBitrate,
  type RTCDtlsTransport,
  RtcpPayloadSpecificFeedback,
  RtcpTransportLayerFeedback,
  type RtpHeader,
  type RtpPacket,
} from 'werift';
import { ArrivalFeedback } from './arrival_feedback.ts';
import type { Layer } from './layer.ts';
import { type MediaKind, type MediaPacket, startsHugePicture } from './media_packet.ts';

/** The payload types and header extensions of a publisher's packets. */
export interface IntakeFormat {
  kinds: Map<number, MediaKind>;
  /** The payload type of retransmitted video packets. */
  repeatedVideo?: number;
  /** The header extension with the transport-wide sequence number. */
  arrivalExtension?: number;
  /** The header extensions that name the layer of a packet or of a retransmitted one. */
  layerExtensions: number[];
  /** The layers of the video, the smallest first. */
  layers: Layer[];
  ssrc: number;
}

const tick = 50;
const repairTick = 20;
/** More than browsers send, in bits per second. */
const maxBitrate = 5_000_000;
/** The browser's limit also includes the sound, and a share for headers and retransmissions. */
const soundBitrate = 80_000;
const overhead = 1.15;
/** The rest is dropped. Otherwise a manipulated client could use up the mobile data of all viewers. */
const maxBitsPerSecond: Record<MediaKind, number> = { audio: 1_000_000, video: 3 * maxBitrate };
/** Smaller packets count as this many bytes, because sending thousands of them to each viewer would delay all others. */
const minCountedSize = 500;

/**
 * Receives a publisher's packets, and sends feedback to its browser: arrival times, lost packets and requests for key
 * frames.
 */
export class Intake {
  private readonly feedback: ArrivalFeedback;
  private readonly timers: NodeJS.Timeout[];
  private readonly unsubscribe: () => void;
  private mediaSsrc = 0;
  private isLimited = false;
  private second = 0;
  private bitsInSecond: Record<MediaKind, number> = { audio: 0, video: 0 };

  constructor(
    private readonly transport: RTCDtlsTransport,
    private readonly format: IntakeFormat,
    private readonly deliver: (packet: MediaPacket, layer?: Layer) => void,
  ) {
    this.feedback = new ArrivalFeedback(format.ssrc);
    this.unsubscribe = transport.onRtp.subscribe((packet) => this.take(packet)).unSubscribe;
    this.timers = [setInterval(() => this.reportArrivals(), tick), setInterval(() => this.reportLosses(), repairTick)];
    for (const timer of this.timers) timer.unref();
  }

  requestKeyFrame(layer: Layer): void {
    if (!layer.mayAskForKeyFrame(performance.now())) return;
    const feedback = new PictureLossIndication({ senderSsrc: this.format.ssrc, mediaSsrc: layer.ssrc });
    this.send(new RtcpPayloadSpecificFeedback({ feedback }));
  }

  /** Tells the publisher's browser to send at most this many bits of video per second. */
  limitBitrate(bitrate: number): void {
    const [layer] = this.format.layers;
    if (!layer?.ssrc || (bitrate >= maxBitrate && !this.isLimited)) return;
    this.isLimited = true;
    const total = Math.min(bitrate * overhead + soundBitrate, maxBitrate);
    const brExp = 6;
    const feedback = new ReceiverEstimatedMaxBitrate({
      senderSsrc: this.format.ssrc,
      mediaSsrc: 0,
      ssrcNum: 1,
      brExp,
      brMantissa: Math.round(total / 2 ** brExp),
      ssrcFeedbacks: [layer.ssrc],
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
    const isRepeated = header.payloadType === this.format.repeatedVideo;
    const kind = isRepeated ? 'video' : this.format.kinds.get(header.payloadType);
    if (!kind || (isRepeated && payload.length <= 2) || this.isTooMuch(kind, payload.length)) return;
    // A retransmitted packet has its original sequence number before the payload.
    const packet = isRepeated
      ? { sequence: payload.readUInt16BE(), timestamp, marker, payload: payload.subarray(2) }
      : { sequence: header.sequenceNumber, timestamp, marker, payload };
    if (kind === 'audio') {
      this.deliver(packet);
      return;
    }
    const layer = this.layerOf(header, isRepeated);
    if (!layer || startsHugePicture(packet.payload)) return;
    const now = performance.now();
    if (!isRepeated) {
      layer.arrived(payload.length, now);
      for (const other of this.format.layers) if (other !== layer) other.overtaken(now);
    }
    if (layer.repair.arrived(packet.sequence, now, isRepeated)) this.deliver(packet, layer);
  }

  private isTooMuch(kind: MediaKind, bytes: number): boolean {
    const second = Math.floor(performance.now() / 1000);
    if (second !== this.second) this.bitsInSecond = { audio: 0, video: 0 };
    this.second = second;
    this.bitsInSecond[kind] += Math.max(bytes, minCountedSize) * 8;
    return this.bitsInSecond[kind] > maxBitsPerSecond[kind];
  }

  /** Browsers name the layer only in the first packets, until they know that these have arrived. */
  private layerOf({ ssrc, extensions }: RtpHeader, isRepeated: boolean): Layer | undefined {
    const { layers, layerExtensions } = this.format;
    const key = isRepeated ? 'repeatedSsrc' : 'ssrc';
    const known = layers.find((layer) => layer[key] === ssrc);
    if (known) return known;
    const rid = extensions.find(({ id }) => layerExtensions.includes(id))?.payload.toString();
    const layer = layers.find((each) => each.rid === rid);
    if (layer) layer[key] = ssrc;
    return layer;
  }

  private reportArrivals(): void {
    const message = this.feedback.take(this.mediaSsrc);
    if (message) this.send({ serialize: () => message });
  }

  private reportLosses(): void {
    for (const { repair, ssrc } of this.format.layers) {
      if (!repair.waiting) continue;
      const lost = repair.due(performance.now()).sort((a, b) => a - b);
      if (lost.length === 0) continue;
      const feedback = new GenericNack({ senderSsrc: this.format.ssrc, mediaSourceSsrc: ssrc, lost });
      this.send(new RtcpTransportLayerFeedback({ feedback }));
    }
  }

  private send(message: { serialize(): Buffer }): void {
    if (this.transport.state !== 'connected') return;
    // `sendRtcp` only calls `serialize`, so other objects with this method work too.
    void this.transport.sendRtcp([message as RtcpPayloadSpecificFeedback]).catch(() => {});
  }
}
