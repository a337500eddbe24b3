import { type RTCRtpSender, RtpHeader, RtpPacket } from 'werift';
import { Downlink } from './downlink.ts';
import { clockRates, type MediaKind, type MediaPacket, sequenceDistance, startsKeyFrame } from './media_packet.ts';

/** How many lost packets are retransmitted for each sent one. Those that weren't needed are saved up for later. */
const repairShare = 0.2;
const mostRepairs = 60;
/** Browsers request only packets as recent as this. */
const recentPackets = 1_000;
const announcementInterval = 1_000;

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
  private announcedAt = Number.NEGATIVE_INFINITY;
  private lastHeader?: RtpHeader;
  /** How many lost packets may still be retransmitted. */
  private repairs = mostRepairs;
  /** While it is paused, nothing is forwarded. Video then continues with a key frame. */
  isPaused = false;
  /** Whether lost packets weren't retransmitted, so that the picture can only continue with a key frame. */
  isDamaged = false;
  readonly downlink = new Downlink();

  constructor(
    readonly kind: MediaKind,
    private readonly sender: RTCRtpSender,
  ) {
    if (kind === 'audio') return;
    this.downlink.follow(sender);
    sender.onGenericNack.subscribe(({ lost }) => {
      // werift also reads the messages that follow in the same packet as sequence numbers.
      const repairs = lost.filter((sequence) => Math.abs(sequenceDistance(sequence, this.sequence)) < recentPackets);
      this.repairs = Math.max(this.repairs - repairs.length, 0);
      if (this.repairs > 0 || !this.lastHeader) return;
      // Makes werift forget the sent packets. Retransmitting them all would keep a slow connection full.
      sender.replaceRTP(this.lastHeader);
      this.isDamaged = true;
      this.downlink.isClean = false;
    });
  }

  pause(): void {
    this.isPaused = true;
    this.source = undefined;
  }

  awaitsKeyFrame(source: object): boolean {
    return this.kind === 'video' && !this.isPaused && this.source !== source;
  }

  forward(source: object, { sequence, timestamp, marker, payload }: MediaPacket): void {
    if (this.isPaused) {
      this.announcePicture();
      return;
    }
    if (this.source !== source) {
      if (this.kind === 'video' && !startsKeyFrame(payload)) return;
      this.changeSource(source, sequence, timestamp);
    }
    // Drops late packets from before the key frame, which would confuse the decoder.
    if (this.sent < 500 && sequenceDistance(this.first, sequence) < 0) return;
    this.sent += 1;
    this.sentAt = performance.now();
    this.downlink.sent(payload.length);
    this.repairs = Math.min(this.repairs + repairShare, mostRepairs);
    const header = new RtpHeader({
      sequenceNumber: (sequence + this.sequenceShift) & 0xffff,
      timestamp: (timestamp + this.timeShift) >>> 0,
      marker,
    });
    if (sequenceDistance(this.sequence, header.sequenceNumber) > 0) {
      this.sequence = header.sequenceNumber;
      this.timestamp = header.timestamp;
    }
    this.send(header, payload);
  }

  /** Sends an empty packet, which tells the browser during a pause that there is a picture that it doesn't get. */
  private announcePicture(): void {
    const now = performance.now();
    if (now - this.announcedAt < announcementInterval) return;
    this.announcedAt = now;
    this.sequence = (this.sequence + 1) & 0xffff;
    this.send(new RtpHeader({ sequenceNumber: this.sequence, timestamp: this.timestamp }), Buffer.alloc(0));
  }

  private send(header: RtpHeader, payload: Buffer): void {
    this.lastHeader = header;
    void this.sender.sendRtp(new RtpPacket(header, payload));
  }

  private changeSource(source: object, sequence: number, timestamp: number): void {
    const pause = this.sentAt ? ((performance.now() - this.sentAt) / 1000) * clockRates[this.kind] : 0;
    this.source = source;
    this.isDamaged = false;
    this.first = sequence;
    this.sent = 0;
    this.sequenceShift = (this.sequence + 1 - sequence) & 0xffff;
    this.timeShift = (this.timestamp + Math.max(1, Math.round(pause)) - timestamp) >>> 0;
  }
}
