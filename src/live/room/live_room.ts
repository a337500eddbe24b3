/*
 * Turns the back-end's JSON for a live into a read-only snapshot and back again. The constructor
 * fills gaps with defaults, and the getters derive their answers from the parsed fields.
 * `merged()` sends the snapshot through `toJson()`, lays the update over it and parses the result,
 * so a field that is missing from either direction would be lost with each update.
 */
import { DemoRoom } from '../../data/demo_room.ts';
import { readInstant } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonAmount, jsonInt, jsonMap, jsonText } from '../../data/json.ts';
import { LivePerson } from '../../people/live_person.ts';
import { cutLongWords } from '../../people/long_words.ts';

export class LiveRoom {
  readonly id: string;
  readonly title: string;
  readonly category: string;
  /** "preparing", "live" or "ended". */
  readonly status: string;
  /** "camera", "mobile_screen", "studio" or "audio". Other values are treated like "camera". */
  readonly source: string;
  readonly gameName: string | undefined;
  readonly endReason: string | undefined;
  readonly demo: DemoRoom | undefined;
  readonly host: LivePerson;
  readonly viewerCount: number;
  readonly peakViewers: number;
  readonly uniqueViewers: number;
  readonly giftCount: number;
  /**
   * Amounts are bigint because they can exceed what a number holds exactly.
   */
  readonly receivedDiamonds: bigint;
  readonly earnedDiamonds: bigint;
  readonly rewardMode: 'diamonds' | 'coins';
  /** A decimal string, because coins have fractions. */
  readonly earnedCoins: string | undefined;
  /** This and `endedAt` are milliseconds since 1970 by the server's clock. */
  readonly startedAt: number | undefined;
  readonly endedAt: number | undefined;

  constructor(json: JsonMap) {
    this.id = jsonText(json.id) ?? '';
    this.title = cutLongWords(jsonText(json.title) ?? '');
    this.category = jsonText(json.category) ?? 'Conversa';
    this.status = jsonText(json.status) ?? 'preparing';
    this.source = jsonText(json.source) ?? 'camera';
    this.gameName = jsonText(json.gameName);
    this.endReason = jsonText(json.endReason);
    this.demo = isJsonMap(json.demo) ? new DemoRoom(json.demo) : undefined;
    this.host = new LivePerson(jsonMap(json.host));
    this.viewerCount = jsonInt(json.viewerCount);
    this.peakViewers = jsonInt(json.peakViewers);
    this.uniqueViewers = jsonInt(json.uniqueViewers);
    this.giftCount = jsonInt(json.giftCount);
    this.receivedDiamonds = jsonAmount(json.receivedDiamonds);
    this.earnedDiamonds = jsonAmount(json.earnedDiamonds);
    // Only the exact text 'diamonds' selects diamonds; a missing or unknown mode counts as coins.
    this.rewardMode = json.rewardMode === 'diamonds' ? 'diamonds' : 'coins';
    this.earnedCoins = jsonText(json.earnedCoins);
    this.startedAt = readInstant(json.startedAt);
    this.endedAt = readInstant(json.endedAt);
  }

  get ended(): boolean {
    return this.status === 'ended';
  }

  get audioOnly(): boolean {
    return this.source === 'audio';
  }

  get fromStudio(): boolean {
    return this.source === 'studio';
  }

  get fromMobileScreen(): boolean {
    return this.source === 'mobile_screen';
  }

  get screenContent(): boolean {
    return this.fromStudio || this.fromMobileScreen;
  }

  /**
   * The mode matters in audio rooms only: a camera room with `rewardMode` 'diamonds' gives false.
   */
  get diamondRewards(): boolean {
    return this.audioOnly && this.rewardMode === 'diamonds';
  }

  /**
   * A live without an end is measured up to the device's clock, while `startedAt` follows the
   * server's. A device that runs behind could give a negative difference, which the lower limit
   * turns into 0. Part seconds are dropped: 89,877 ms gives 89.
   */
  get durationSeconds(): number {
    if (this.startedAt === undefined) return 0;
    const seconds = Math.trunc(((this.endedAt ?? Date.now()) - this.startedAt) / 1000);
    return Math.min(Math.max(seconds, 0), 2 ** 31);
  }

  /** Returns a copy with a partial update applied: null overwrites a field, a missing key keeps it. */
  merged(update: JsonMap): LiveRoom {
    // The update comes last so that its keys win. The spread is shallow: an update with `host`
    // replaces the whole host, not just the fields it names.
    return new LiveRoom({ ...this.toJson(), ...update });
  }

  /**
   * Writes what the constructor can read again. Amounts become texts because JSON has no bigint,
   * and optional texts that are undefined leave out their key.
   */
  toJson(): JsonMap {
    const { host } = this;
    return {
      id: this.id,
      title: this.title,
      category: this.category,
      source: this.source,
      ...(this.demo && { demo: this.demo.toJson() }),
      ...(this.endReason !== undefined && { endReason: this.endReason }),
      ...(this.gameName !== undefined && { gameName: this.gameName }),
      status: this.status,
      host: {
        id: host.id,
        publicId: host.publicId,
        displayName: host.name,
        avatarUrl: host.avatarUrl ?? null,
        // `merged()` rebuilds the host from this. Without the flag, an anonymous host would become a person without an
        // id.
        ...(host.anonymous && { anonymous: true }),
        ...(host.isOutfitKnown && { frame: host.outfit?.json ?? null }),
      },
      viewerCount: this.viewerCount,
      peakViewers: this.peakViewers,
      uniqueViewers: this.uniqueViewers,
      giftCount: this.giftCount,
      receivedDiamonds: String(this.receivedDiamonds),
      ...(this.earnedCoins !== undefined && { earnedCoins: this.earnedCoins }),
      ...(this.audioOnly && { rewardMode: this.rewardMode, earnedDiamonds: String(this.earnedDiamonds) }),
      startedAt: isoText(this.startedAt),
      endedAt: isoText(this.endedAt),
    };
  }
}

/**
 * Compares with undefined because 0 is a real instant, the start of 1970. An instant outside the
 * range of `Date` would make `toISOString()` throw.
 */
function isoText(instant: number | undefined): string | null {
  return instant === undefined ? null : new Date(instant).toISOString();
}
