import { randomUuid } from '../data/uuid.ts';
import type { SecureStore } from '../device/secure_store.ts';
import { type IdempotencyKey, IdempotencyKeys } from '../wallet/idempotency_keys.ts';

export type ShopAction = 'purchase' | 'claim';
export type ShopKind = 'frames' | 'bubbles' | 'entries';

/** Source texts. */
export const additions: Record<ShopKind | 'claim', string> = {
  frames: 'Moldura adicionada à sua coleção.',
  bubbles: 'Balão adicionado à sua coleção.',
  entries: 'Entrada adicionada à sua coleção.',
  claim: 'Conquista adicionada à sua coleção.',
};

/** An item that can be bought or claimed. */
export interface ShopItem {
  readonly id: string;
  readonly owned: boolean;
  /** A timestamp. Undefined if it never expires. */
  readonly expiresAt?: number | undefined;
}

interface StoredKey extends IdempotencyKey {
  itemId: string;
  order: ShopAction;
  /** The expiry before the purchase; 0 if the item wasn't owned. */
  ownedUntil: number;
}

/**
 * The idempotency keys of unconfirmed purchases and claims. The same order reuses its key until the back-end has
 * settled it, even after a reload or from another tab, so it is paid only once.
 */
export class PurchaseKeys {
  /** Keys used by this page. Another tab may have deleted them from the device. */
  private own: readonly StoredKey[] = [];
  private readonly stored: IdempotencyKeys<StoredKey>;

  constructor(kind: ShopKind, apiBase: string, userId: string, store?: SecureStore) {
    this.stored = new IdempotencyKeys(`orvik.${kind}.pending.v1.${encodeURIComponent(apiBase)}.${userId}`, store);
  }

  /** Rejects when the device can't store the key; then nothing may be sent. */
  async keyFor(item: ShopItem, action: ShopAction): Promise<string> {
    const isSame = (key: StoredKey) => key.itemId === item.id && key.order === action;
    let mine = this.own.find(isSame);
    if (!mine) {
      const fresh = {
        itemId: item.id,
        order: action,
        requestKey: randomUuid(),
        ownedUntil: endOf(item),
        at: Date.now(),
      };
      mine = await this.stored.findOrStore(fresh, isSame);
      this.own = [...this.own, mine];
    }
    return mine.requestKey;
  }

  /** Orders that no page waits for any more, although their outcome is unknown. */
  findOrphaned(): Promise<StoredKey[]> {
    return this.stored.findOrphaned();
  }

  /** Deletes a key after the response, so that the next purchase of the same item is a new one. */
  settle(requestKey: string): void {
    this.forget((key) => key.requestKey === requestKey);
  }

  /**
   * Deletes the keys of orders that the collection shows although their responses were lost. Returns those that this
   * page has sent.
   */
  settleArrived(items: readonly ShopItem[]): readonly string[] {
    const hasArrived = isAmong(items);
    const arrived = this.own.filter(hasArrived).map(({ requestKey }) => requestKey);
    this.forget(hasArrived);
    return arrived;
  }

  private forget(isSettled: (key: StoredKey) => boolean): void {
    this.own = this.own.filter((key) => !isSettled(key));
    void this.stored.delete(isSettled);
  }
}

/** Returns a function that tells whether an order has taken effect. */
export function isAmong(items: readonly ShopItem[]): (key: StoredKey) => boolean {
  const ends = new Map(items.map((item) => [item.id, endOf(item)]));
  return ({ itemId, ownedUntil }) => (ends.get(itemId) ?? 0) > ownedUntil;
}

function endOf(item: ShopItem): number {
  return item.owned ? (item.expiresAt ?? Number.MAX_SAFE_INTEGER) : 0;
}
