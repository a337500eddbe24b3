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

/** The idempotency keys of unconfirmed purchases and claims. */
export class PurchaseKeys extends IdempotencyKeys<StoredKey> {
  constructor(kind: ShopKind, apiBase: string, userId: string, store?: SecureStore) {
    super(`orvik.${kind}.pending.v1.${encodeURIComponent(apiBase)}.${userId}`, store);
  }

  keyFor(item: ShopItem, action: ShopAction): Promise<string> {
    return this.findOrStore(
      (key) => key.itemId === item.id && key.order === action,
      () => ({ itemId: item.id, order: action, requestKey: randomUuid(), ownedUntil: endOf(item), at: Date.now() }),
    );
  }

  /**
   * Deletes the keys of orders that the collection shows although their responses were lost. Returns those that this
   * page has sent.
   */
  settleArrived(items: readonly ShopItem[]): readonly string[] {
    return this.delete(isAmong(items)).map(({ requestKey }) => requestKey);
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
