import { isJsonMap, jsonMap } from '../../data/json.ts';
import { randomUuid } from '../../data/uuid.ts';
import type { SecureStore } from '../../device/secure_store.ts';
import { type IdempotencyKey, IdempotencyKeys } from '../idempotency_keys.ts';
import type { PayoutSnapshot } from './payout_response.ts';
import { listedLike, type Payout, signatureOf } from './same_payout.ts';

export interface StoredPayout extends IdempotencyKey {
  payout: Payout;
  /**
   * How many identical payouts were listed before this one was sent, and the id of the newest. The count alone isn't
   * enough, because old ones drop out of the list.
   */
  listedBefore: number;
  newestBefore?: string | undefined;
}

/**
 * The idempotency keys of unconfirmed payouts. The same payout reuses its key until the back-end has settled it, even
 * after a reload or from another tab, so it takes effect only once.
 */
export class PayoutKeys {
  /** Keys used by this page, by signature. Another tab may have deleted them from the device. */
  private readonly own = new Map<string, StoredPayout>();
  private readonly stored: IdempotencyKeys<StoredPayout>;

  constructor(apiBase: string, userId: string, store?: SecureStore) {
    const name = `orvik.payouts.pending.v1.${encodeURIComponent(apiBase)}.${userId}`;
    this.stored = new IdempotencyKeys(name, store, ({ payout }) => isJsonMap(jsonMap(payout).body));
  }

  /**
   * Returns the key for a payout. `readNewest` loads the current list, so that an identical payout from another tab
   * isn't taken for this one later. Rejects when the device can't store the key; then nothing may be sent.
   */
  async keyFor(payout: Payout, readNewest: () => Promise<PayoutSnapshot>): Promise<string> {
    const signature = signatureOf(payout);
    let mine = this.own.get(signature);
    if (!mine) {
      const listed = listedLike(payout, await readNewest());
      const before = { listedBefore: listed.length, newestBefore: listed[0]?.id };
      const fresh = { requestKey: randomUuid(), payout, ...before, at: Date.now() };
      mine = await this.stored.findOrStore(fresh, (other) => signatureOf(other.payout) === signature);
      this.own.set(signature, mine);
    }
    return mine.requestKey;
  }

  /** Payouts that no page waits for any more, although their outcome is unknown. */
  findOrphaned(): Promise<StoredPayout[]> {
    return this.stored.findOrphaned();
  }

  /** Keeps the key, but reports the payout on no other page. */
  async markReported(payout: Payout): Promise<void> {
    const requestKey = this.own.get(signatureOf(payout))?.requestKey;
    if (requestKey) await this.stored.markReported(requestKey);
  }

  /** Deletes the key after the back-end has confirmed the payout. */
  settle(payout: Payout): Promise<void> {
    const signature = signatureOf(payout);
    const requestKey = this.own.get(signature)?.requestKey;
    this.own.delete(signature);
    return this.stored.delete((other) => other.requestKey === requestKey);
  }

  /**
   * Deletes the keys of payouts that are listed although their responses were lost. Returns the signatures of those
   * that this page has sent.
   */
  settleListed(snapshot: PayoutSnapshot): string[] {
    const hasArrived = isListed(snapshot);
    const arrived = [...this.own.values()].filter(hasArrived).map(({ payout }) => signatureOf(payout));
    for (const signature of arrived) this.own.delete(signature);
    void this.stored.delete(hasArrived);
    return arrived;
  }
}

/** Returns a function that tells whether a payout has taken effect since it was sent. */
export function isListed(snapshot: PayoutSnapshot | undefined): (key: StoredPayout) => boolean {
  return ({ payout, listedBefore, newestBefore }) => {
    const listed = snapshot ? listedLike(payout, snapshot) : [];
    const newest = listed[0]?.id ?? newestBefore;
    return listed.length > listedBefore || (newestBefore !== undefined && newest !== newestBefore);
  };
}
