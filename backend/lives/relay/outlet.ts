import { type RTCRtpSender, RtpHeader, RtpPacket } from 'werift';
import { clockRates, type MediaKind, type MediaPacket, sequenceDistance, startsKeyFrame } from './media_packet.ts';

/**
 * Sends one track to one viewer. When the source changes, for example because the host has reconnected, sequence
 * numbers and timestamps stay continuous, and video starts with a key frame.
 */
export class Outlet {
  private source?: object;
  private first = 0;
  private sequenceShift = 0;
  private timeShift = 0;
  private sequence = Math.floor(Math.random() * 0x8000);
  private timestamp = Math.floor(Math.random() * 0x7fffffff);
  private sentAt = 0;
  private sent = 0;
  readonly kind: MediaKind;
  private readonly sender: RTCRtpSender;

  constructor(kind: MediaKind, sender: RTCRtpSender) {
    this.kind = kind;
    this.sender = sender;
  }

  awaitsKeyFrame(source: object): boolean {
    return this.kind === 'video' && this.source !== source;
  }

  forward(source: object, { sequence, timestamp, marker, payload }: MediaPacket): void {
    if (this.source !== source) {
      if (this.kind === 'video' && !startsKeyFrame(payload)) return;
      this.changeSource(source, sequence, timestamp);
    }
    // Drops late packets from before the key frame, which would confuse the decoder.
    if (this.sent < 500 && sequenceDistance(this.first, sequence) < 0) return;
    this.sent += 1;
    this.sentAt = performance.now();
    const header = new RtpHeader({
      sequenceNumber: (sequence + this.sequenceShift) & 0xffff,
      timestamp: (timestamp + this.timeShift) >>> 0,
      marker,
    });
    if (sequenceDistance(this.sequence, header.sequenceNumber) > 0) {
      this.sequence = header.sequenceNumber;
      this.timestamp = header.timestamp;
    }
    void this.sender.sendRtp(new RtpPacket(header, payload));
  }

  private changeSource(source: object, sequence: number, timestamp: number): void {
    const pause = this.sentAt ? ((performance.now() - this.sentAt) / 1000) * clockRates[this.kind] : 0;
    this.source = source;
    this.first = sequence;
    this.sent = 0;
    this.sequenceShift = (this.sequence + 1 - sequence) & 0xffff;
    this.timeShift = (this.timestamp + Math.max(1, Math.round(pause)) - timestamp) >>> 0;
  }
}
