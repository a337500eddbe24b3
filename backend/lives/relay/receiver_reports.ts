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

/** What has become of the packets between two reports. */
export interface Arrival {
  seconds: number;
  /** In bits per second, including the lost packets. */
  bitrate: number;
  /** The number of packets, and how many of them were lost. */
  expected: number;
  lost: number;
}

/** After a longer silence the connection was interrupted, and the loss says nothing about its bitrate. */
const maxInterval = 2_500;
/** For how many packets the time is kept. */
const timesKept = 1_024;

/** Reads what a browser reports about the video that it receives. */
export class ReceiverReports {
  /** How much longer packets take than at best, in milliseconds, because they queue in front of a slow connection. */
  queue = 0;
  /** Whether the browser should report at once. */
  isUrgent = false;
  private shortestDelay = Number.POSITIVE_INFINITY;
  private bits = 0;
  private packets = 0;
  private readonly sentAt = new Float64Array(timesKept);
  private expected = 0;
  private lost = 0;
  private readonly reports = new Map<number, Report>();
  private latest?: Reading;
  private before?: Reading;

  follow(sender: RTCRtpSender): void {
    sender.onRtcp.subscribe((message: RtcpPacket) => {
      for (const report of (message as RtcpRrPacket).reports ?? []) {
        if (report.ssrc === sender.ssrc) this.measureQueue(report.highestSequence & 0xffff, performance.now());
        if (report.ssrc === sender.ssrc || report.ssrc === sender.rtxSsrc) this.read(report, performance.now());
      }
    });
  }

  sent(bytes: number, sequence: number, now: number): void {
    this.bits += bytes * 8;
    this.packets += 1;
    this.sentAt[sequence % timesKept] = now;
  }

  read(report: Report, now: number): void {
    const earlier = this.reports.get(report.ssrc);
    this.reports.set(report.ssrc, report);
    if (earlier) {
      const expected = Math.max(report.highestSequence - earlier.highestSequence, 0);
      this.expected += expected;
      this.lost += Math.min(Math.max(report.packetsLost - earlier.packetsLost, 0), expected);
    }
    this.latest = { at: now, bits: this.bits, packets: this.packets, expected: this.expected, lost: this.lost };
  }

  /** `arrived`: the number of the latest packet that the browser has received. */
  measureQueue(arrived: number, now: number): void {
    const [last, next] = [this.sentAt[arrived % timesKept]!, this.sentAt[(arrived + 1) % timesKept]!];
    this.shortestDelay = Math.min(this.shortestDelay, now - last);
    // An older time belongs to an earlier packet: the next one hasn't been sent yet, or was lost on the way from the host.
    const waiting = next < last ? 0 : now - next;
    this.queue = Math.max(waiting - this.shortestDelay, 0);
  }

  /** Returns what has arrived since the last call, or undefined if that was less than `interval` milliseconds ago. */
  next(interval: number): Arrival | undefined {
    const { latest, before } = this;
    if (!latest || (before && latest.at - before.at < interval)) return undefined;
    this.before = latest;
    if (!before || latest.at - before.at > maxInterval) return undefined;
    const expected = latest.expected - before.expected;
    if (expected <= 0) return undefined;
    const seconds = (latest.at - before.at) / 1000;
    const packetSize = (latest.bits - before.bits) / Math.max(latest.packets - before.packets, 1);
    return { seconds, bitrate: (expected * packetSize) / seconds, expected, lost: latest.lost - before.lost };
  }

  /** Starts anew, because the reports until now are about another layer. */
  forget(): void {
    this.before = undefined;
    this.latest = undefined;
    this.isUrgent = false;
    this.queue = 0;
    this.shortestDelay = Number.POSITIVE_INFINITY;
  }
}
