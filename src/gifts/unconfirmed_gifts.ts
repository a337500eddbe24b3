import { day } from '../../contract/durations.ts';
import { isJsonMap, type JsonMap } from '../data/json.ts';
import { storageFailure } from '../data/storage_failure.ts';
import { Notifier } from '../toolkit/notifier.ts';

interface StoredGift {
  gift: string;
  /** When it was first sent, in milliseconds since 1970. */
  at: number;
}

/** After a day, the same gift counts as a new one. */
const maxAge = day;

/**
 * Gifts whose sending isn't confirmed, by live or conversation. They are stored for all tabs, because sending one again
 * from another tab would pay twice. Notifies when one is deleted here, and when another tab changes them.
 */
export class UnconfirmedGifts extends Notifier {
  private readonly name: string;

  constructor(apiBase: string, userId: string) {
    super();
    this.name = `orvik.gifts.pending.v1.${encodeURIComponent(apiBase)}.${userId}`;
    addEventListener('storage', this.handleStorage);
  }

  /** The lives and conversations with an unconfirmed gift. */
  get places(): string[] {
    return Object.keys(this.all);
  }

  read(place: string): string | undefined {
    return this.all[place]?.gift;
  }

  /** Throws if the device can't store the gift. It must not be sent then. */
  store(place: string, gift: string): void {
    const { [place]: known, ...others } = this.all;
    if (known?.gift === gift) return;
    try {
      this.write({ ...others, [place]: { gift, at: Date.now() } });
    } catch {
      throw storageFailure();
    }
  }

  delete(place: string): void {
    const { [place]: known, ...others } = this.all;
    if (!known) return;
    // If deleting fails, the record expires after a day. Its idempotency key can't pay twice.
    this.write(others);
    this.notify();
  }

  dispose(): void {
    removeEventListener('storage', this.handleStorage);
    this.clearListeners();
  }

  private get all(): Readonly<Record<string, StoredGift>> {
    try {
      const kept: unknown = JSON.parse(localStorage.getItem(this.name) ?? '{}');
      return isJsonMap(kept) ? Object.fromEntries(Object.entries(kept).filter(isRecent)) : {};
    } catch {
      return {};
    }
  }

  private write(gifts: Readonly<Record<string, StoredGift>>): void {
    if (Object.keys(gifts).length === 0) localStorage.removeItem(this.name);
    else localStorage.setItem(this.name, JSON.stringify(gifts));
  }

  private readonly handleStorage = ({ key }: StorageEvent) => {
    if (key === this.name || key === null) this.notify();
  };
}

function isRecent(entry: [place: string, value: unknown]): entry is [string, StoredGift & JsonMap] {
  const [, value] = entry;
  return isJsonMap(value) && typeof value.gift === 'string' && Date.now() - Number(value.at) < maxAge;
}
