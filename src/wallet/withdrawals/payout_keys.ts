import { isJsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { isUuid, requestId } from '../../data/request_id.ts';
import { type SecureStore, secureStore } from '../../host/secure_store.ts';
import { alone } from '../recharge/recharge_store.ts';
import { type Payout, signatureOf, timesListed } from './payout.ts';
import type { PayoutSnapshot } from './payout_snapshot.ts';

interface KeptKey {
  requestKey: string;
  payout: Payout;
  /** How many payouts like it there were before it was sent. */
  listedBefore: number;
  /** When it was first sent, in milliseconds since 1970. */
  at: number;
}

/** Whoever asks for the same a day later wants it once more. */
const longestDoubt = 24 * 60 * 60 * 1000;

/**
 * The keys of payouts whose outcome isn't known. The same payout is sent under the same key until the service has
 * settled it, after a reload and from another tab too: however often it is sent, it happens once.
 */
export class PayoutKeys {
  /** What was sent from here, by signature. Another tab may have forgotten it since. */
  private readonly own = new Map<string, KeptKey>();
  private readonly storeKey: string;

  constructor(
    apiBase: string,
    userId: string,
    private readonly store: SecureStore = secureStore,
  ) {
    this.storeKey = `orvik.payouts.pending.v1.${encodeURIComponent(apiBase)}.${userId}`;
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
      const listedBefore = timesListed(payout, await readNewest());
      const fresh = { requestKey: requestId(), payout, listedBefore, at: Date.now() };
      mine = fresh;
      await this.change((kept) => {
        const known = kept.find((other) => signatureOf(other.payout) === signature);
        mine = known ?? fresh;
        return known ? kept : [...kept, fresh];
      });
      this.own.set(signature, mine);
    }
    return mine.requestKey;
  }

  /** The service has answered that it is done. */
  settle(payout: Payout): Promise<void> {
    const signature = signatureOf(payout);
    this.own.delete(signature);
    return this.forget((other) => signatureOf(other.payout) === signature);
  }

  /** Settles what the service lists by now although its answer never came; gives what of it was sent from here. */
  settleListed(snapshot: PayoutSnapshot): Payout[] {
    const isListed = ({ payout, listedBefore }: KeptKey) => timesListed(payout, snapshot) > listedBefore;
    const listed = [...this.own.values()].filter(isListed).map(({ payout }) => payout);
    for (const payout of listed) this.own.delete(signatureOf(payout));
    void this.forget(isListed);
    return listed;
  }

  /** What can't be forgotten is settled when the service lists it, or after a day. */
  private async forget(isSettled: (key: KeptKey) => boolean): Promise<void> {
    await this.change((kept) => kept.filter((key) => !isSettled(key))).catch(() => {});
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

function readKeys(text: string | undefined): KeptKey[] {
  return jsonList(parsed(text)).filter((key): key is KeptKey => {
    const { requestKey, payout, at } = jsonMap(key);
    return isUuid(requestKey) && isJsonMap(jsonMap(payout).body) && Date.now() - Number(at) < longestDoubt;
  });
}

/** A record that was damaged must not keep anybody from their money for good. */
function parsed(text: string | undefined): unknown {
  try {
    return JSON.parse(text ?? '[]');
  } catch {
    return [];
  }
}
