import { RtpHeader, type RtpPacket } from 'werift';
import type { MediaPeer } from './media_peer.ts';

export type Kind = 'audio' | 'video';

/** Names of simulcast layers, from the smallest to the largest picture. */
const sizes = ['q', 'h', 'f'];
const ticksPerSecond = { audio: 48_000, video: 90_000 };
/** How many sent packets are kept for retransmission. */
const remembered = 500;
const silence = 127;

/** One simulcast layer of a video, or the only one of a sound. */
interface Layer {
  rid: string;
  ssrc: number;
  packetAt: number;
  keyFrameAskedAt: number;
}

/** A published track, which is forwarded to its subscribers. */
export class Feed {
  readonly outlets = new Set<Outlet>();
  muted = false;
  /** In decibels below the maximum. */
  level = silence;
  private readonly layers = new Map<string, Layer>();

  constructor(
    readonly kind: Kind,
    private readonly from: MediaPeer,
    private readonly begins: () => void,
  ) {}

  take(rid: string, packet: RtpPacket): void {
    const { ssrc } = packet.header;
    let layer = this.layers.get(rid);
    if (layer?.ssrc !== ssrc) {
      layer = { rid, ssrc, packetAt: 0, keyFrameAskedAt: 0 };
      this.layers.set(rid, layer);
      if (this.layers.size === 1) this.begins();
    }
    layer.packetAt = performance.now();
    // Browsers keep sending packets for muted tracks. These are not forwarded.
    if (!this.muted) for (const outlet of this.outlets) outlet.take(layer, packet);
  }

  mute(muted: boolean): void {
    this.muted = muted;
    this.level = silence;
    this.askKeyFrame();
  }

  /** The largest layer that currently receives packets. */
  get best(): Layer | undefined {
    const ordered = [...this.layers.values()].sort((a, b) => sizes.indexOf(b.rid) - sizes.indexOf(a.rid));
    return ordered.find(({ packetAt }) => performance.now() - packetAt < 1_500) ?? ordered[0];
  }

  askKeyFrame(layer = this.best): void {
    if (this.kind !== 'video' || !layer || performance.now() - layer.keyFrameAskedAt < 400) return;
    layer.keyFrameAskedAt = performance.now();
    this.from.askKeyFrame(layer.ssrc);
  }
}

/** Forwards a track to one browser. Sequence numbers and timestamps stay continuous when the layer changes. */
export class Outlet {
  readonly ssrc = 1 + Math.floor(Math.random() * 0x7fffffff);
  /** The section of the browser's offer that carries this track. */
  mid: string | undefined;
  payloadType = 0;
  private layer: Layer | undefined;
  private shift = { sequence: 0, time: 0 };
  private last = { sequence: Math.floor(Math.random() * 0x8000), time: 0, at: 0 };
  private readonly sent = new Map<number, [Buffer, RtpHeader]>();

  constructor(
    readonly feed: Feed,
    readonly trackSid: string,
    /** Tells the browser which participant sends the track. */
    readonly stream: string,
    private readonly to: MediaPeer,
  ) {
    feed.outlets.add(this);
  }

  take(layer: Layer, { header, payload }: RtpPacket): void {
    if (!this.mid || (layer !== this.layer && !this.changeTo(layer, header, payload))) return;
    const { ssrc, payloadType, last, shift } = this;
    const sequenceNumber = (header.sequenceNumber + shift.sequence) & 0xffff;
    const timestamp = (header.timestamp + shift.time) >>> 0;
    const isNewer = ((sequenceNumber - last.sequence) & 0xffff) < 0x8000;
    if (isNewer) this.last = { sequence: sequenceNumber, time: timestamp, at: performance.now() };
    const own = new RtpHeader({ ssrc, payloadType, sequenceNumber, timestamp, marker: header.marker });
    this.sent.set(sequenceNumber, [payload, own]);
    this.sent.delete((sequenceNumber - remembered) & 0xffff);
    this.to.sendPacket(payload, own);
  }

  /** Switches to another layer, if possible. A video can only switch at a key frame. */
  private changeTo(layer: Layer, header: RtpHeader, payload: Buffer): boolean {
    const { feed, last } = this;
    if (layer !== feed.best) return false;
    if (feed.kind === 'video' && !startsWholePicture(payload)) {
      feed.askKeyFrame(layer);
      return false;
    }
    const pause = last.at === 0 ? 0 : ((performance.now() - last.at) / 1_000) * ticksPerSecond[feed.kind];
    this.shift = {
      sequence: last.sequence + 1 - header.sequenceNumber,
      time: last.time + Math.max(1, Math.round(pause)) - header.timestamp,
    };
    this.layer = layer;
    return true;
  }

  repeat(sequence: number): void {
    const packet = this.sent.get(sequence);
    if (packet) this.to.sendPacket(...packet);
  }

  close(): void {
    this.feed.outlets.delete(this);
  }
}

/** Whether a VP8 payload starts a key frame. */
function startsWholePicture(payload: Buffer): boolean {
  const [first = 0, more = 0] = payload;
  if ((first & 0x1f) !== 0x10) return false;
  let offset = 1;
  if (first & 0x80) {
    offset++;
    if (more & 0x80) offset += payload[offset]! & 0x80 ? 2 : 1;
    if (more & 0x40) offset++;
    if (more & 0x30) offset++;
  }
  return offset < payload.length && (payload[offset]! & 1) === 0;
}
