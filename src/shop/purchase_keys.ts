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

/** What is bought or claimed. */
export interface Goods {
  readonly id: string;
  readonly owned: boolean;
  /** In milliseconds since 1970; nothing when it is owned for ever. */
  readonly expiresAt?: number | undefined;
}

interface KeptKey extends IdempotencyKey {
  itemId: string;
  order: ShopAction;
  /** Until when it was owned before; 0 when it wasn't. */
  ownedUntil: number;
}

/**
 * The keys of purchases and claims whose outcome isn't known. The same one is sent under the same key until the service
 * has settled it, after a reload and from another tab too: however often it is sent, it is paid once.
 */
export class PurchaseKeys {
  /** What was sent from here. Another tab may have forgotten it since. */
  private own: readonly KeptKey[] = [];
  private readonly kept: IdempotencyKeys<KeptKey>;

  constructor(kind: ShopKind, apiBase: string, userId: string, store?: SecureStore) {
    this.kept = new IdempotencyKeys(`orvik.${kind}.pending.v1.${encodeURIComponent(apiBase)}.${userId}`, store);
  }

  /** Fails when the device can't keep the key: then nothing may be sent. */
  async keyFor(item: Goods, action: ShopAction): Promise<string> {
    const isSame = (key: KeptKey) => key.itemId === item.id && key.order === action;
    let mine = this.own.find(isSame);
    if (!mine) {
      const fresh = {
        itemId: item.id,
        order: action,
        requestKey: randomUuid(),
        ownedUntil: endOf(item),
        at: Date.now(),
      };
      mine = await this.kept.keep(fresh, isSame);
      this.own = [...this.own, mine];
    }
    return mine.requestKey;
  }

  /** What was ordered on a page that is gone. */
  left(): Promise<KeptKey[]> {
    return this.kept.left();
  }

  /** The service has answered: the next one like it is a new one. */
  settle(requestKey: string): void {
    this.forget((key) => key.requestKey === requestKey);
  }

  /** Settles what the collection shows by now although its answer never came; tells which of it was sent from here. */
  settleArrived(items: readonly Goods[]): readonly string[] {
    const hasArrived = isAmong(items);
    const arrived = this.own.filter(hasArrived).map(({ requestKey }) => requestKey);
    this.forget(hasArrived);
    return arrived;
  }

  private forget(isSettled: (key: KeptKey) => boolean): void {
    this.own = this.own.filter((key) => !isSettled(key));
    void this.kept.forget(isSettled);
  }
}

/** Whether what was ordered is there by now. */
export function isAmong(items: readonly Goods[]): (key: KeptKey) => boolean {
  const ends = new Map(items.map((item) => [item.id, endOf(item)]));
  return ({ itemId, ownedUntil }) => (ends.get(itemId) ?? 0) > ownedUntil;
}

function endOf(item: Goods): number {
  return item.owned ? (item.expiresAt ?? Number.MAX_SAFE_INTEGER) : 0;
}
