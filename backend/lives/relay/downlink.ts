import type { RTCRtpSender, RtcpPacket, RtcpReceiverInfo, RtcpRrPacket } from 'werift';

type Report = Pick<RtcpReceiverInfo, 'ssrc' | 'highestSequence' | 'packetsLost'>;

interface Reading {
  at: number;
  /** How many bits and packets were sent so far. */
  bits: number;
  packets: number;
  /** How many packets the browser has expected and missed so far, including retransmitted ones. */
  expected: number;
  lost: number;
}

/** Shorter intervals contain too few packets to measure a loss. */
const shortestInterval = 400;
/** After a longer silence the connection was interrupted, and the loss says nothing about its bitrate. */
const longestInterval = 2_500;
/** Browsers repair smaller losses without visible effects. */
const toleratedLoss = 0.05;
/** So many more packets may be lost by chance between two reports. */
const chanceLosses = 2;
/** The share of the measured bitrate that is used, so that the queue before a slow connection becomes empty. */
const caution = 0.9;
/** How much the bitrate rises per second: slowly near the one that was too much, then faster. */
const slowRise = 0.01;
const fastRise = 0.08;
/** How far above the limited bitrate the slow rise ends. */
const nearby = 1.5;
/** How long a connection may be too slow before the picture is paused. Loading a page slows it down for a moment. */
const patience = 8_000;
/** The same for a retry, and for a connection that carries less than half of the lowest bitrate. */
const shortPatience = 1_500;
/** How long a retry counts as one. It must not displace the other video of a battle, which shares the connection. */
const probation = 10_000;
/** How long after a loss a connection counts as fast enough again. */
const recovery = 2_000;
/** How long a picture is paused. Each try that fails doubles it, because it disturbs the sound for a second. */
const firstPause = 5_000;
const longestPause = 60_000;

/** Estimates from a browser's reports how much video its connection can carry, and when to try again after a pause. */
export class Downlink {
  /** In bits per second. Infinite until packets are lost. */
  capacity = Number.POSITIVE_INFINITY;
  /** Whether the connection can't carry the lowest bitrate. */
  isOverloaded = false;
  /** Whether the latest video arrived without losses. */
  isClean = true;
  retryAt = 0;
  private bits = 0;
  private packets = 0;
  private expected = 0;
  private lost = 0;
  private readonly reports = new Map<number, Report>();
  private latest?: Reading;
  private before?: Reading;
  /** The capacity after the last reduction. */
  private reduced = 0;
  private lostAt = Number.NEGATIVE_INFINITY;
  /** Since when the capacity has been below the lowest bitrate. */
  private tooLowSince?: number;
  private provenAt?: number;
  private pause = firstPause;
  /** Differs, so that the two videos of a battle don't give up together. */
  private readonly patience = patience * (1 + Math.random());

  get hasPaused(): boolean {
    return this.retryAt > 0;
  }

  /** Whether video has arrived without losses since the start or the last pause. */
  get isProven(): boolean {
    return this.provenAt !== undefined;
  }

  follow(sender: RTCRtpSender): void {
    sender.onRtcp.subscribe((message: RtcpPacket) => {
      for (const report of (message as RtcpRrPacket).reports ?? []) {
        if (report.ssrc === sender.ssrc || report.ssrc === sender.rtxSsrc) this.read(report, performance.now());
      }
    });
  }

  sent(bytes: number): void {
    this.bits += bytes * 8;
    this.packets += 1;
  }

  read(report: Report, now: number): void {
    const earlier = this.reports.get(report.ssrc);
    this.reports.set(report.ssrc, report);
    if (!earlier) return;
    const expected = Math.max(report.highestSequence - earlier.highestSequence, 0);
    this.expected += expected;
    this.lost += Math.min(Math.max(report.packetsLost - earlier.packetsLost, 0), expected);
    this.latest = { at: now, bits: this.bits, packets: this.packets, expected: this.expected, lost: this.lost };
  }

  /** Updates the estimate. `lowest`: the bitrate below which the publisher doesn't go. */
  measure(lowest: number, now: number): void {
    const { latest, before } = this;
    if (!latest || (before && latest.at - before.at < shortestInterval)) return;
    this.before = latest;
    if (!before || latest.at - before.at > longestInterval) return;
    const expected = latest.expected - before.expected;
    if (expected <= 0) return;
    const seconds = (latest.at - before.at) / 1000;
    const loss = (latest.lost - before.lost) / expected;
    const packetSize = (latest.bits - before.bits) / Math.max(latest.packets - before.packets, 1);
    const received = (expected * (1 - loss) * packetSize) / seconds;
    const wasClean = this.isClean;
    this.isClean = latest.lost - before.lost <= expected * toleratedLoss + chanceLosses;
    if (this.isClean) {
      if (this.provenAt === undefined) {
        this.provenAt = now;
        // After a pause, continues from what has just arrived.
        if (this.hasPaused) this.capacity = Math.min(this.capacity, received * nearby);
      }
      // Shorter breaks between losses don't help: the picture still can't continue.
      if (now - this.lostAt > recovery) this.tooLowSince = undefined;
      const rise = this.capacity < this.reduced * nearby ? slowRise : fastRise;
      this.capacity = Math.max(this.capacity * (1 + rise * seconds), lowest);
      return;
    }
    this.lostAt = now;
    // A static picture needs little, so its bitrate says nothing about the connection.
    const carried = Math.max(received, lowest * (1 - loss)) * caution;
    const isHopeless = carried < lowest / 2;
    const isRetry = this.hasPaused && (this.provenAt === undefined || now - this.provenAt < probation);
    // Mobile connections often lose many packets at once regardless of the bitrate, so a single loss is ignored.
    if (wasClean && !(isRetry && isHopeless)) return;
    this.capacity = Math.min(this.capacity, carried);
    this.reduced = Math.max(this.capacity, lowest);
    if (this.capacity >= lowest) return;
    this.tooLowSince ??= now;
    const limit = isHopeless && isRetry ? 0 : isHopeless || isRetry ? shortPatience : this.patience;
    this.isOverloaded = now - this.tooLowSince >= limit;
  }

  /** Plans the next try after a pause, later each time that it fails. */
  rest(now: number): void {
    if (this.provenAt !== undefined && now - this.provenAt > longestPause) this.pause = firstPause;
    // Two videos of a battle that share a connection must not always return together.
    this.retryAt = now + this.pause * (1 + Math.random() / 2);
    this.pause = Math.min(this.pause * 2, longestPause);
    this.capacity = Number.POSITIVE_INFINITY;
    this.isOverloaded = false;
    this.isClean = true;
    this.reduced = 0;
    this.before = undefined;
    this.latest = undefined;
    this.tooLowSince = undefined;
    this.provenAt = undefined;
  }
}
