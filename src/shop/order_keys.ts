import { ApiFailure } from '../data/api_failure.ts';
import { isJsonMap, jsonList } from '../data/json.ts';
import { isUuid, requestId } from '../data/request_id.ts';
import { type SecureStore, secureStore } from '../host/secure_store.ts';
import { alone } from '../wallet/recharge/recharge_store.ts';

export type ShopOrder = 'purchase' | 'claim';

/** What is bought or claimed. */
interface Goods {
  readonly id: string;
  readonly owned: boolean;
  /** In milliseconds since 1970; nothing when it is owned for ever. */
  readonly expiresAt?: number | undefined;
}

interface KeptKey {
  itemId: string;
  order: ShopOrder;
  requestKey: string;
  /** Until when it was owned before; 0 when it wasn't. */
  ownedUntil: number;
  /** When it was first sent, in milliseconds since 1970. */
  at: number;
}

/** Whoever asks for the same a day later wants it once more. */
const longestDoubt = 24 * 60 * 60 * 1000;

/**
 * The keys of purchases and claims whose outcome isn't known. The same one is sent under the same key until the service
 * has settled it, after a reload and from another tab too: however often it is sent, it is paid once.
 */
export class OrderKeys {
  /** What was sent from here. Another tab may have forgotten it since. */
  private own: readonly KeptKey[] = [];
  private readonly storeKey: string;

  constructor(
    kind: 'frames' | 'bubbles' | 'entries',
    apiBase: string,
    userId: string,
    private readonly store: SecureStore = secureStore,
  ) {
    this.storeKey = `orvik.${kind}.pending.v1.${encodeURIComponent(apiBase)}.${userId}`;
  }

  /** Fails when the device can't keep the key: then nothing may be sent. */
  async keyFor(item: Goods, order: ShopOrder): Promise<string> {
    const isSame = (key: KeptKey) => key.itemId === item.id && key.order === order;
    let mine = this.own.find(isSame);
    if (!mine) {
      const fresh = { itemId: item.id, order, requestKey: requestId(), ownedUntil: endOf(item), at: Date.now() };
      mine = fresh;
      await this.change((kept) => {
        const known = kept.find(isSame);
        mine = known ?? fresh;
        return known ? kept : [...kept, fresh];
      });
      this.own = [...this.own, mine];
    }
    return mine.requestKey;
  }

  /** The service has answered: the next one like it is a new one. */
  settle(requestKey: string): void {
    this.forget((key) => key.requestKey === requestKey);
  }

  /** Settles what the collection shows by now although its answer never came; tells which of it was sent from here. */
  settleArrived(items: readonly Goods[]): readonly string[] {
    const ends = new Map(items.map((item) => [item.id, endOf(item)]));
    const hasArrived = ({ itemId, ownedUntil }: KeptKey) => (ends.get(itemId) ?? 0) > ownedUntil;
    const arrived = this.own.filter(hasArrived).map(({ requestKey }) => requestKey);
    this.forget(hasArrived);
    return arrived;
  }

  /** What can't be forgotten is settled when the collection shows it, or after a day. */
  private forget(isSettled: (key: KeptKey) => boolean): void {
    this.own = this.own.filter((key) => !isSettled(key));
    this.change((kept) => kept.filter((key) => !isSettled(key))).catch(() => {});
  }

  private change(change: (kept: KeptKey[]) => KeptKey[]): Promise<void> {
    return alone(this.storeKey, async () => {
      const kept = readKeys(await this.store.read(this.storeKey));
      const changed = change(kept);
      if (changed.length === kept.length) return;
      if (changed.length === 0) await this.store.delete(this.storeKey);
      else await this.store.write(this.storeKey, JSON.stringify(changed));
    });
  }
}

function endOf(item: Goods): number {
  return item.owned ? (item.expiresAt ?? Number.MAX_SAFE_INTEGER) : 0;
}

/** A record that was damaged must not keep anybody from buying for good. */
function readKeys(text: string | undefined): KeptKey[] {
  try {
    return jsonList(JSON.parse(text ?? '[]')).filter(
      (key): key is KeptKey => isJsonMap(key) && isUuid(key.requestKey) && Date.now() - Number(key.at) < longestDoubt,
    );
  } catch {
    return [];
  }
}

/** The service has said no: nothing was done, and nothing will be. */
export function isRefusal(error: unknown): boolean {
  return error instanceof ApiFailure && error.status >= 400 && error.status < 500;
}
