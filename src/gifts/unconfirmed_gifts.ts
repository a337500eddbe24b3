import { isJsonMap, type JsonMap } from '../data/json.ts';
import { notKept } from '../data/storage_full.ts';
import { Notifier } from '../toolkit/notifier.ts';

interface KeptGift {
  gift: string;
  /** When it was first sent, in milliseconds since 1970. */
  at: number;
}

/** Whoever gives the same a day later wants to give once more. */
const longestDoubt = 24 * 60 * 60 * 1000;

/**
 * Gifts of which nobody knows whether they have arrived, by the live or conversation that they were given in. They stay
 * on the device, for all its tabs: given anew from another one, they would be paid twice. Notifies when another tab has
 * changed them.
 */
export class UnconfirmedGifts extends Notifier {
  private readonly name: string;

  constructor(apiBase: string, userId: string) {
    super();
    this.name = `orvik.gifts.pending.v1.${encodeURIComponent(apiBase)}.${userId}`;
    addEventListener('storage', this.heard);
  }

  /** Where gifts wait for their answer. */
  get places(): string[] {
    return Object.keys(this.all);
  }

  /** The gift as it was kept. */
  read(place: string): string | undefined {
    return this.all[place]?.gift;
  }

  /** Fails when the device keeps nothing: then nothing may be sent. */
  keep(place: string, gift: string): void {
    const { [place]: known, ...others } = this.all;
    if (known?.gift === gift) return;
    try {
      this.write({ ...others, [place]: { gift, at: Date.now() } });
    } catch {
      throw notKept();
    }
  }

  forget(place: string): void {
    const { [place]: known, ...others } = this.all;
    // What can't be forgotten goes after a day; its key can't pay twice.
    if (known) this.write(others);
  }

  dispose(): void {
    removeEventListener('storage', this.heard);
    this.clearListeners();
  }

  private get all(): Readonly<Record<string, KeptGift>> {
    try {
      const kept: unknown = JSON.parse(localStorage.getItem(this.name) ?? '{}');
      return isJsonMap(kept) ? Object.fromEntries(Object.entries(kept).filter(isRecent)) : {};
    } catch {
      return {};
    }
  }

  private write(gifts: Readonly<Record<string, KeptGift>>): void {
    if (Object.keys(gifts).length === 0) localStorage.removeItem(this.name);
    else localStorage.setItem(this.name, JSON.stringify(gifts));
  }

  private readonly heard = ({ key }: StorageEvent) => {
    if (key === this.name || key === null) this.notify();
  };
}

function isRecent(entry: [place: string, value: unknown]): entry is [string, KeptGift & JsonMap] {
  const [, value] = entry;
  return isJsonMap(value) && typeof value.gift === 'string' && Date.now() - Number(value.at) < longestDoubt;
}
