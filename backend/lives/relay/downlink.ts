import { type Layer, stillBitrate } from './layer.ts';
import { type Arrival, ReceiverReports } from './receiver_reports.ts';

/** Shorter intervals contain too few packets to measure a loss, in milliseconds. With repetitions there are more. */
const interval = 400;
const shortInterval = 200;
/** Browsers repair smaller losses without visible effects. */
const toleratedLoss = 0.05;
/** Poor Wi-Fi loses this share without a queue. Small pictures survive it, and pausing them wouldn't help the sound. */
const chanceLoss = 0.15;
/** So many more packets may be lost by chance between two reports. */
const maxRandomLosses = 2;
/** How long the queue in front of a slow connection takes, in milliseconds, when it forms and when it is nearly full. */
const shortQueue = 150;
const longQueue = 400;
/** The share of the measured bitrate that a call uses, so that the queue becomes empty. */
const caution = 0.9;
/** How much the bitrate of a call rises per second: slowly near the one that was too much, then faster. */
const slowRise = 0.01;
const fastRise = 0.08;
/** How far above the limited bitrate the slow rise ends. */
const nearby = 1.5;
/** How long a connection may be too slow before the picture is paused. Loading a page slows it down for a moment. */
const overloadTimeout = 3_000;
/** The same for a larger layer, which a smaller one replaces. A moment without connection must not end it. */
const minOverloadTimeout = 400;
/** The same for a retry, and for a connection that carries less than half of the smallest layer. */
const shortOverloadTimeout = 1_500;
/** How long a retry counts as one. It must not displace the other video of a battle, which shares the connection. */
const probation = 10_000;
/** How long after a loss a connection counts as fast enough again. */
const recovery = 2_000;
/** How long the picture is paused. Each try that fails doubles it, because it disturbs the sound for a moment. */
const firstPause = 5_000;
const maxPause = 60_000;
/** Larger layers are tried less often, because the viewer has a picture. */
const rarer = 2;
/** How often each packet is repeated in the steps of a try. The last step is repeated, because a queue needs time to form. */
const steps = [1, 5, 15, 15];
/** Ends the repetitions when the browser reports nothing, because the connection may be interrupted. */
const maxRepetitionTime = 3_000;

/** Finds out from a browser's reports which layer of a video its connection carries. */
export class Downlink {
  /** 1 is the smallest layer, 0 only the sound. */
  level = 1;
  /** How many bits per second a call may send. Infinite until packets are lost. */
  capacity = Number.POSITIVE_INFINITY;
  /** Whether the latest video arrived without losses. */
  isClean = true;
  /**
   * How often each packet is sent again, to find out whether the connection carries a larger layer. Trying that layer
   * itself would disturb the sound more, and cost all viewers a key frame.
   */
  repetitions = 0;
  private step = 0;
  private repeatedSince = 0;
  readonly reports = new ReceiverReports();
  /** How many bits per second have just arrived without losses. */
  private carried = 0;
  private isOverloaded = false;
  /**
   * Whether nothing moved when packets were lost. Measured here, because the layer's bitrate shows a movement up to two
   * seconds later.
   */
  private wasStill = false;
  /** The capacity after the last reduction. */
  private reduced = 0;
  private lostAt = Number.NEGATIVE_INFINITY;
  /** Since when the connection has been too slow. */
  private tooSlowSince?: number;
  /** When this layer first arrived without losses. */
  private provenAt?: number;
  private isRetry = false;
  /** When each layer that was too much is tried again. */
  private readonly pauses = new Map<number, { until: number; length: number; isStill: boolean }>();
  /** Differs, so that the two videos of a battle don't give up together. */
  private readonly overloadTimeout = overloadTimeout * (1 + Math.random());

  /** Updates the estimate. `minBitrate`: how far the publisher of a call can reduce its bitrate. */
  measure(now: number, minBitrate?: number): void {
    // Doesn't wait until the queue overflows, which would disturb the sound.
    const isTooMuch = this.reports.queue > shortQueue || now - this.repeatedSince > maxRepetitionTime;
    if (this.repetitions > 0 && isTooMuch) this.rest(this.level + 1, now);
    const arrival = this.reports.next(this.repetitions > 0 ? shortInterval : interval);
    if (!arrival || this.level === 0) return;
    const wasClean = this.isClean;
    const { queue } = this.reports;
    const isCall = minBitrate !== undefined;
    const isSmall = isCall ? this.capacity < minBitrate * 2 : this.level === 1;
    const isByChance = isSmall && this.repetitions === 0 && queue <= shortQueue;
    // A call reduces its bitrate before the queue matters.
    const isFull = !isCall && queue > longQueue;
    const tolerated = arrival.expected * (isByChance ? chanceLoss : toleratedLoss) + maxRandomLosses;
    this.isClean = !isFull && arrival.lost <= tolerated;
    if (this.isClean) this.succeeded(arrival, minBitrate ?? 0, now);
    else if (this.repetitions > 0) this.rest(this.level + 1, now);
    else this.failed(arrival, minBitrate ?? arrival.bitrate, wasClean, now);
  }

  private succeeded({ bitrate, seconds }: Arrival, minBitrate: number, now: number): void {
    // After a pause, continues from what has just arrived.
    if (this.provenAt === undefined && this.isRetry) this.capacity = bitrate * nearby;
    this.provenAt ??= now;
    this.carried = bitrate;
    // Shorter breaks between losses don't help: the picture still can't continue.
    if (now - this.lostAt > recovery) this.tooSlowSince = undefined;
    // A still picture says nothing about how much more the connection carries.
    if (bitrate * nearby < this.capacity) return;
    const rise = this.capacity < this.reduced * nearby ? slowRise : fastRise;
    this.capacity = Math.max(this.capacity * (1 + rise * seconds), minBitrate);
  }

  private failed({ bitrate, expected, lost }: Arrival, minBitrate: number, wasClean: boolean, now: number): void {
    this.lostAt = now;
    this.wasStill = bitrate < stillBitrate;
    this.carried = 0;
    // A static picture needs little, so its bitrate says nothing about the connection.
    const carried = Math.max(bitrate, minBitrate) * (1 - lost / expected) * caution;
    const isHopeless = carried < minBitrate / 2;
    const isRetry = this.isRetry && (this.provenAt === undefined || now - this.provenAt < probation);
    // Mobile connections often lose many packets at once regardless of the bitrate, so a single loss is ignored.
    if (wasClean && !(isRetry && isHopeless)) return;
    this.capacity = Math.min(this.capacity, carried);
    this.reduced = Math.max(this.capacity, minBitrate);
    if (this.capacity >= minBitrate) return;
    this.tooSlowSince ??= now;
    let limit = isHopeless || isRetry ? shortOverloadTimeout : this.overloadTimeout;
    if (isHopeless && isRetry) limit = 0;
    else if (this.level > 1) limit = minOverloadTimeout;
    this.isOverloaded = now - this.tooSlowSince >= limit;
  }

  /** Changes to a smaller layer when this one is too much, and to a larger one when the connection carries it. */
  choose(layers: readonly Pick<Layer, 'bitrate'>[], now: number): void {
    if (this.isOverloaded) {
      this.rest(this.level, now, this.wasStill);
      this.change(this.level - 1);
    } else if (this.level < Math.max(layers.length, 1) && now >= (this.pauses.get(this.level + 1)?.until ?? 0)) {
      if (this.level === 0) {
        this.change(1);
        return;
      }
      const { bitrate } = layers[this.level]!;
      if (bitrate === 0) {
        this.chooseStill();
        return;
      }
      // Before it is measured, a try would need more than the layer.
      if (bitrate === Number.POSITIVE_INFINITY) return;
      this.reports.isUrgent = true;
      if (this.carried > 0) this.reach(bitrate, now);
    }
  }

  /**
   * While nothing moves, every connection would pass a try. Those for which a moving picture was too much keep the
   * smaller layer.
   */
  private chooseStill(): void {
    this.repetitions = 0;
    this.step = 0;
    if ([...this.pauses.values()].every(({ isStill }) => isStill)) this.change(this.level + 1);
  }

  /** Sends more and more until the connection has carried as much as the next layer needs. */
  private reach(bitrate: number, now: number): void {
    const repetitions = steps[this.step++];
    if (this.carried >= bitrate || !repetitions) {
      this.change(this.level + 1);
      return;
    }
    this.repetitions = repetitions;
    this.repeatedSince = now;
    // Waits for the next report.
    this.carried = 0;
  }

  /** `isStill`: the connection was interrupted, because a still picture can't be too much. */
  private rest(level: number, now: number, isStill = false): void {
    const lasted = level === this.level && this.provenAt !== undefined && now - this.provenAt > maxPause;
    const length = lasted ? firstPause : (this.pauses.get(level)?.length ?? firstPause);
    // Two videos of a battle that share a connection must not always return together.
    const until = now + length * (1 + Math.random() / 2) * (level > 1 ? rarer : 1);
    this.pauses.set(level, { until, length: Math.min(length * 2, maxPause), isStill });
    this.repetitions = 0;
    this.step = 0;
    this.reports.forget();
  }

  private change(level: number): void {
    this.isRetry = this.level === 0;
    this.level = level;
    // A call continues with the lowest bitrate.
    this.capacity = 0;
    this.reduced = 0;
    this.carried = 0;
    this.repetitions = 0;
    this.step = 0;
    this.isOverloaded = false;
    this.isClean = true;
    this.tooSlowSince = undefined;
    this.provenAt = undefined;
    this.reports.forget();
  }
}
