import { isJsonMap, jsonMap } from '../../data/json.ts';
import { randomUuid } from '../../data/uuid.ts';
import type { SecureStore } from '../../device/secure_store.ts';
import { type IdempotencyKey, IdempotencyKeys } from '../idempotency_keys.ts';
import type { PayoutSnapshot } from './payout_answer.ts';
import { listedLike, type Payout, signatureOf } from './same_payout.ts';

interface KeptKey extends IdempotencyKey {
  payout: Payout;
  /** How many payouts like it were listed before it was sent, and the newest of them: old ones leave the list. */
  listedBefore: number;
  newestBefore?: string | undefined;
}

/**
 * The keys of payouts whose outcome isn't known. The same payout is sent under the same key until the service has
 * settled it, after a reload and from another tab too: however often it is sent, it happens once.
 */
export class PayoutKeys {
  /** What was sent from here, by signature. Another tab may have forgotten it since. */
  private readonly own = new Map<string, KeptKey>();
  private readonly kept: IdempotencyKeys<KeptKey>;

  constructor(apiBase: string, userId: string, store?: SecureStore) {
    const name = `orvik.payouts.pending.v1.${encodeURIComponent(apiBase)}.${userId}`;
    this.kept = new IdempotencyKeys(name, store, ({ payout }) => isJsonMap(jsonMap(payout).body));
  }

  /**
   * The key to send a payout under. `readNewest` tells what the service lists now: what another tab has done since this
   * page was loaded must not pass for this payout later. Fails when the device can't keep the key: then nothing may be
   * sent.
   */
  async keyFor(payout: Payout, readNewest: () => Promise<PayoutSnapshot>): Promise<string> {
    const signature = signatureOf(payout);
    let mine = this.own.get(signature);
    if (!mine) {
      const listed = listedLike(payout, await readNewest());
      const before = { listedBefore: listed.length, newestBefore: listed[0]?.id };
      const fresh = { requestKey: randomUuid(), payout, ...before, at: Date.now() };
      mine = await this.kept.keep(fresh, (other) => signatureOf(other.payout) === signature);
      this.own.set(signature, mine);
    }
    return mine.requestKey;
  }

  /** What was on its way when its page was closed or loaded anew. */
  left(): Promise<KeptKey[]> {
    return this.kept.left();
  }

  /** The service has answered that it is done. */
  settle(payout: Payout): Promise<void> {
    const signature = signatureOf(payout);
    const requestKey = this.own.get(signature)?.requestKey;
    this.own.delete(signature);
    return this.kept.forget((other) => other.requestKey === requestKey);
  }

  /** Settles what the service lists by now although its answer never came; gives the signatures of what was sent from here. */
  settleListed(snapshot: PayoutSnapshot): string[] {
    const isListed = ({ payout, listedBefore, newestBefore }: KeptKey) => {
      const listed = listedLike(payout, snapshot);
      const newest = listed[0]?.id ?? newestBefore;
      return listed.length > listedBefore || (newestBefore !== undefined && newest !== newestBefore);
    };
    const arrived = [...this.own.values()].filter(isListed).map(({ payout }) => signatureOf(payout));
    for (const signature of arrived) this.own.delete(signature);
    void this.kept.forget(isListed);
    return arrived;
  }
}
