import { GenericNack, type RTCRtpSender, RtcpTransportLayerFeedback, RtpHeader, RtpPacket } from 'werift';
import { Downlink } from './downlink.ts';
import type { Layer } from './layer.ts';
import { clockRates, type MediaKind, type MediaPacket, sequenceDistance, startsKeyFrame } from './media_packet.ts';
import { PictureNumbers } from './picture_numbers.ts';

/** How many lost packets are retransmitted for each sent one. Those that weren't needed are saved up for later. */
const repairShare = 0.2;
const maxRepairs = 40;
/** How many packets of a picture are repeated in a try. A repeated key frame would fill the buffers of fast connections. */
const maxRepeatedPackets = 4;
const announcementInterval = 1_000;
/** Marks the retransmissions that the relay itself has requested. No browser can send this number. */
const ownRequest = -1;

/**
 * Sends one track to one viewer. When the source changes, because the host has reconnected or another layer fits the
 * connection better, sequence numbers and timestamps stay continuous, and video starts with a key frame.
 */
export class Outlet {
  /** The publisher, clip or layer of a video that is forwarded. */
  private source?: object;
  /** The layer that is forwarded from its next key frame on. Undefined for clips, which have only one. */
  layer?: Layer;
  private readonly pictures = new PictureNumbers();
  private first = 0;
  private sequenceShift = 0;
  private timeShift = 0;
  private sequence = Math.floor(Math.random() * 0x8000);
  private timestamp = Math.floor(Math.random() * 0x7fffffff);
  private sentAt = 0;
  private sent = 0;
  /** How many packets of the current picture were sent. */
  private sentOfPicture = 0;
  private announcedAt = Number.NEGATIVE_INFINITY;
  private lastHeader?: RtpHeader;
  /** Sent after the next packet. */
  private delayed?: RtpPacket;
  /** How many lost packets may still be retransmitted. */
  private repairs = maxRepairs;
  /** How many packets werift remembers. Browsers also go on requesting those that it has forgotten. */
  private remembered = 0;
  /** While it is paused, nothing is forwarded. Video then continues with a key frame. */
  isPaused = false;
  /** Whether lost packets weren't retransmitted, so that the picture can only continue with a key frame. */
  isDamaged = false;
  readonly downlink = new Downlink();

  constructor(
    readonly kind: MediaKind,
    private readonly sender: RTCRtpSender,
  ) {
    if (kind === 'video') this.downlink.reports.follow(sender);
    sender.onGenericNack.subscribe(({ lost, senderSsrc }) => {
      if (senderSsrc === ownRequest) return;
      const known = lost.filter((sequence) => sequenceDistance(sequence, this.sequence) < this.remembered);
      this.repairs -= known.length;
      if (known.length === 0 || this.repairs > 0) return;
      this.repairs = 0;
      this.forgetPackets();
      this.isDamaged = true;
      this.downlink.isClean = false;
    });
  }

  /** Returns whether this needs a key frame. */
  select(isOn: boolean, layer?: Layer): boolean {
    const hasChanged = isOn && (this.isPaused || this.layer !== layer);
    this.isPaused = !isOn;
    this.layer = layer;
    return hasChanged;
  }

  /** Stops forwarding until the next key frame. */
  stop(): void {
    this.source = undefined;
    this.forgetPackets();
  }

  awaitsKeyFrame(source: object): boolean {
    return this.source !== source && this.accepts(source);
  }

  private accepts(source: object): boolean {
    return this.kind === 'video' && !this.isPaused && (!this.layer || this.layer === source);
  }

  /** Makes werift forget the sent packets. Retransmitting them all would keep a slow connection full. */
  private forgetPackets(): void {
    if (this.lastHeader) this.sender.replaceRTP(this.lastHeader);
    this.remembered = 0;
  }

  forward(source: object, { sequence, timestamp, marker, payload }: MediaPacket): void {
    if (this.isPaused) {
      this.announcePicture();
      return;
    }
    if (this.source !== source) {
      if (this.kind === 'video' && !(this.accepts(source) && startsKeyFrame(payload))) return;
      this.changeSource(source, sequence, timestamp);
      if (this.kind === 'video') this.pictures.continueWith(payload);
    }
    // Drops late packets from before the key frame, which would confuse the decoder.
    if (this.sent < 500 && sequenceDistance(this.first, sequence) < 0) return;
    this.sent += 1;
    this.remembered += 1;
    this.sentAt = performance.now();
    this.repairs = Math.min(this.repairs + repairShare, maxRepairs);
    const header = new RtpHeader({
      sequenceNumber: (sequence + this.sequenceShift) & 0xffff,
      timestamp: (timestamp + this.timeShift) >>> 0,
      marker,
    });
    const isNewest = sequenceDistance(this.sequence, header.sequenceNumber) > 0;
    if (isNewest) {
      this.sequence = header.sequenceNumber;
      this.timestamp = header.timestamp;
    }
    this.send(header, this.kind === 'video' ? this.pictures.renumber(payload, isNewest) : payload);
    this.downlink.reports.sent(payload.length, header.sequenceNumber, this.sentAt);
    this.sentOfPicture += 1;
    if (this.downlink.repetitions > 0 && this.sentOfPicture <= maxRepeatedPackets) {
      this.repeat(header.sequenceNumber, this.downlink.repetitions);
    }
    if (marker) this.sentOfPicture = 0;
  }

  /** Makes werift retransmit the packet, as if the browser had requested it. */
  private repeat(sequence: number, times: number): void {
    const lost = Array(times).fill(sequence);
    const feedback = new GenericNack({ senderSsrc: ownRequest, mediaSourceSsrc: this.sender.ssrc, lost });
    this.sender.handleRtcpPacket(new RtcpTransportLayerFeedback({ feedback }));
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
    const packet = new RtpPacket(header, payload);
    const { delayed } = this;
    this.delayed = undefined;
    // Swaps two packets of a picture, because browsers report at once when a number is missing.
    if (!delayed && this.sent > 1 && !header.marker && this.downlink.reports.isUrgent) {
      this.downlink.reports.isUrgent = false;
      this.delayed = packet;
      return;
    }
    for (const each of delayed ? [packet, delayed] : [packet]) {
      this.lastHeader = each.header;
      void this.sender.sendRtp(each);
    }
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
