import { LossRepair } from './loss_repair.ts';

const minKeyFrameInterval = 400;
const bitrateInterval = 1_000;
/** A longer interval contains a pause, and says nothing about the bitrate. */
const maxBitrateInterval = 3_000;
/** A large picture needs less only while nothing moves: the camera is off, or a shared screen is still. */
export const stillBitrate = 100_000;
/** In milliseconds. A hidden page sends one black frame a second in each layer. */
const maxDelay = 1_200;
/** Browsers pause the smallest layer for a second or two after the large key frames of a grainy picture. */
const maxDelayOfSmallest = 5_000;

/**
 * One size of a publisher's video. The browser encodes a live in two sizes (simulcast), so that each viewer can get the
 * one that fits the connection. Calls have only one.
 */
export class Layer {
  /** The RTP stream id (RID). Undefined if the browser sends only one size. */
  readonly rid?: string;
  readonly repair = new LossRepair();
  ssrc = 0;
  /** The SSRC of retransmitted packets. */
  repeatedSsrc = 0;
  /** When another layer continued without this one. Infinite while this one is up to date. */
  private overtakenAt = Number.NEGATIVE_INFINITY;
  /** In bits per second. Infinite until it has been measured, 0 while nothing moves. */
  bitrate = Number.POSITIVE_INFINITY;
  private latestBitrate = Number.POSITIVE_INFINITY;
  private bits = 0;
  private measuredAt = Number.NEGATIVE_INFINITY;
  private keyFrameAskedAt = Number.NEGATIVE_INFINITY;

  constructor(rid?: string) {
    this.rid = rid;
  }

  /** Called when a packet of another layer arrives. */
  overtaken(now: number): void {
    this.overtakenAt = Math.min(this.overtakenAt, now);
  }

  /** Browsers drop a layer while the upload is slow. A single frame of another one shows that, even if none follows. */
  hasStopped(now: number, isSmallest: boolean): boolean {
    return now - this.overtakenAt > (isSmallest ? maxDelayOfSmallest : maxDelay);
  }

  arrived(bytes: number, now: number): void {
    this.overtakenAt = Number.POSITIVE_INFINITY;
    this.bits += bytes * 8;
    const passed = now - this.measuredAt;
    if (passed < bitrateInterval) return;
    const before = this.latestBitrate;
    const latest = passed < maxBitrateInterval ? (this.bits / passed) * 1000 : Number.POSITIVE_INFINITY;
    // The picture may have moved during a part of the interval only, so this takes the larger of two.
    this.bitrate = Math.min(before, latest) > stillBitrate ? Math.max(before, latest) : 0;
    this.latestBitrate = latest;
    this.bits = 0;
    this.measuredAt = now;
  }

  /** Whether a key frame may be requested now. */
  mayAskForKeyFrame(now: number): boolean {
    if (!this.ssrc || now - this.keyFrameAskedAt < minKeyFrameInterval) return false;
    this.keyFrameAskedAt = now;
    return true;
  }
}
