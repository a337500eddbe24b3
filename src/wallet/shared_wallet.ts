import type { OrvikApi } from '../data/api.ts';
import { type JsonMap, jsonMap } from '../data/json.ts';
import { localizedInteger } from '../i18n/format.ts';
import { tr } from '../i18n/locale.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';

/** The wallet as the headers show it. All pages share one, so that a new page does not begin without a balance. */
export class SharedWallet extends Notifier {
  private static readonly shared = new WeakMap<OrvikApi, SharedWallet>();

  static of(api: OrvikApi): SharedWallet {
    const wallet = SharedWallet.shared.get(api) ?? new SharedWallet(api);
    SharedWallet.shared.set(api, wallet);
    return wallet;
  }

  private owner: string | undefined;
  private answer: JsonMap | undefined;
  private readonly loads = new StaleGuard();

  constructor(private readonly api: OrvikApi) {
    super();
  }

  /** What this person's pill says. Asked with the person, for nobody may see another's balance, not for one frame. */
  label(userId: string): string {
    if (userId !== this.owner || !this.answer) return '…';
    const balance = jsonMap(this.answer.wallet).balance ?? undefined;
    return balance === undefined ? tr('Ver saldo') : localizedInteger(String(balance));
  }

  /** What is known of this person's wallet, so that their page begins with it. */
  known(userId: string): JsonMap | undefined {
    return userId === this.owner ? this.answer : undefined;
  }

  /** Asks for the balance anew; the known one stays until the answer is there. */
  async load(userId: string | undefined): Promise<void> {
    const current = this.loads.begin();
    if (userId !== this.owner) {
      this.owner = userId;
      this.answer = undefined;
      this.notify();
    }
    if (userId === undefined) return;
    let answer: JsonMap;
    try {
      answer = await this.api.request('GET', '/wallet');
    } catch {
      // Without a balance the pill only leads to the wallet.
      answer = {};
    }
    if (current()) this.accept(answer);
  }

  /** Takes over an answer of GET /wallet that another screen got for this person; none under way is newer. */
  sync(userId: string, answer: JsonMap): void {
    if (userId !== this.owner) return;
    this.loads.end();
    this.accept(answer);
  }

  private accept(answer: JsonMap): void {
    this.answer = answer;
    this.notify();
  }
}
