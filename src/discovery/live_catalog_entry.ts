import { readInstant } from '../data/instant.ts';
import { isJsonMap, type JsonMap, jsonMap, jsonText } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import { LivePerson } from '../people/live_person.ts';
import { cutLongWords } from '../people/long_words.ts';

/** In milliseconds. The measured clock offset varies by less than this between two responses. */
const clockJitter = 1000;

/** The temporary highlight of a live that has received the "supreme" like. Times are timestamps in milliseconds. */
class LiveHighlight {
  private constructor(
    readonly startsAt: number,
    readonly expiresAt: number,
    /**
     * The server's time minus the device's. Stored here instead of in a `ServerClock`, because entries are also used
     * by pages that didn't load them.
     */
    readonly clockOffset: number,
  ) {}

  static parse(value: unknown, serverTime: number | undefined): LiveHighlight | undefined {
    if (!isJsonMap(value)) return undefined;
    const startsAt = readInstant(value.startsAt);
    const expiresAt = readInstant(value.expiresAt);
    if (startsAt === undefined || expiresAt === undefined || expiresAt <= startsAt) return undefined;
    return new LiveHighlight(startsAt, expiresAt, serverTime === undefined ? 0 : serverTime - Date.now());
  }

  /** `now` is the device's time. */
  isActive(now = Date.now()): boolean {
    const serverNow = now + this.clockOffset;
    return this.startsAt <= serverNow && this.expiresAt > serverNow;
  }

  /** The expiry in the device's time. */
  get localExpiry(): number {
    return this.expiresAt - this.clockOffset;
  }

  looksLike(other: LiveHighlight | undefined): boolean {
    return (
      other !== undefined &&
      this.startsAt === other.startsAt &&
      this.expiresAt === other.expiresAt &&
      Math.abs(this.clockOffset - other.clockOffset) < clockJitter
    );
  }
}

/** A running live in the lists of lives. */
export class LiveCatalogEntry {
  /** The unchanged JSON of the host, for the live's page. Cards don't use it. */
  readonly #host: JsonMap;

  private constructor(
    readonly id: string,
    readonly displayName: string,
    readonly title: string,
    readonly category: string,
    readonly viewerText: string,
    readonly viewerCount: number,
    /** Whether the live belongs to the public demonstration. */
    readonly showcase: boolean,
    /** The host's SVIP level, 0 to 10. */
    readonly styleLevel: number,
    /** Whether the SVIP level colours the border of the card. */
    readonly liveFrame: boolean,
    readonly imageUrl: string | undefined,
    readonly highlight: LiveHighlight | undefined,
    /** Whether the cover shows a game instead of a person. */
    readonly isScreen: boolean,
    host: JsonMap,
  ) {
    this.#host = host;
  }

  /** Missing fields get defaults. A field of the wrong type throws, because then the whole response is unreliable. */
  static fromLive(value: unknown, serverTime: number | undefined): LiveCatalogEntry {
    if (!isJsonMap(value)) throw new TypeError('A live is not an object');
    const host = section(value, 'host');
    const svip = section(section(host, 'frame'), 'svip');
    return new LiveCatalogEntry(
      String(value.id ?? null),
      cutLongWords(jsonText(host.displayName) ?? tr('Criador')),
      cutLongWords(jsonText(value.title) ?? tr('Ao vivo')),
      jsonText(value.category) ?? 'Conversa',
      jsonText(value.viewerCount) ?? '0',
      wholeNumber(value, 'viewerCount', Number.MAX_SAFE_INTEGER),
      isJsonMap(value.demo) && value.demo.kind === 'showcase',
      wholeNumber(svip, 'styleLevel', 10),
      section(svip, 'benefits').liveFrame === true,
      text(value.coverUrl ?? host.avatarUrl),
      LiveHighlight.parse(value.highlight, serverTime),
      value.source === 'mobile_screen',
      host,
    );
  }

  /**
   * For lists that also show lives with malformed fields. Never throws: such a live has no viewer count, and its host no
   * frame.
   */
  static fromAnyLive(value: unknown, serverTime: number | undefined): LiveCatalogEntry {
    const live = jsonMap(value);
    try {
      return LiveCatalogEntry.fromLive(live, serverTime);
    } catch {
      const host = { ...jsonMap(live.host), frame: undefined };
      return LiveCatalogEntry.fromLive({ ...live, viewerCount: undefined, host }, serverTime);
    }
  }

  get host(): LivePerson {
    return new LivePerson({ ...this.#host, avatarUrl: text(this.#host.avatarUrl) });
  }

  /** The first word of the host's name. */
  get shortName(): string {
    return this.displayName.trim().split(' ', 1)[0]!;
  }

  /** Whether a card would look the same for both entries. */
  looksLike(other: LiveCatalogEntry): boolean {
    return (Object.keys(this) as Array<keyof LiveCatalogEntry>).every((field) =>
      field === 'highlight'
        ? this.highlight === other.highlight || this.highlight?.looksLike(other.highlight)
        : this[field] === other[field],
    );
  }
}

function section(of: JsonMap, key: string): JsonMap {
  const value = of[key] ?? {};
  if (!isJsonMap(value)) throw new TypeError(`${key} is not an object`);
  return value;
}

function wholeNumber(of: JsonMap, key: string, max: number): number {
  const value = of[key] ?? 0;
  if (typeof value !== 'number') throw new TypeError(`${key} is not a number`);
  return Math.min(Math.max(Math.trunc(value), 0), max);
}

function text(value: unknown): string | undefined {
  return value === undefined || value === null ? undefined : String(value);
}
