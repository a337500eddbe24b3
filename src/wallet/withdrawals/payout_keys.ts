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

/** The idempotency keys of unconfirmed payouts. */
export class PayoutKeys extends IdempotencyKeys<StoredPayout> {
  constructor(apiBase: string, userId: string, store?: SecureStore) {
    const name = `orvik.payouts.pending.v1.${encodeURIComponent(apiBase)}.${userId}`;
    super(name, store, ({ payout }) => isJsonMap(jsonMap(payout).body));
  }

  /** `readNewest` loads the current list, so that an identical payout from another tab isn't taken for this one later. */
  keyFor(payout: Payout, readNewest: () => Promise<PayoutSnapshot>): Promise<string> {
    const signature = signatureOf(payout);
    return this.findOrStore(
      (key) => signatureOf(key.payout) === signature,
      async () => {
        const listed = listedLike(payout, await readNewest());
        const before = { listedBefore: listed.length, newestBefore: listed[0]?.id };
        return { requestKey: randomUuid(), payout, ...before, at: Date.now() };
      },
    );
  }

  /**
   * Deletes the keys of payouts that are listed although their responses were lost. Returns the signatures of those
   * that this page has sent.
   */
  settleListed(snapshot: PayoutSnapshot): string[] {
    return this.delete(isListed(snapshot)).map(({ payout }) => signatureOf(payout));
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
