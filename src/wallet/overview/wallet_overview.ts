import type { OrvikApi } from '../../data/api.ts';
import { failureText } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import { type GiftInventoryItem, giftInventory } from '../../gifts/owned_gifts.ts';
import { tr } from '../../i18n/locale.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { readWallet, type WalletAnswer } from './wallet_answer.ts';

/** The balances, movements and owned gifts of one user. */
export class WalletOverview extends Notifier {
  /** The last response. It stays while the next request runs. */
  wallet: WalletAnswer | undefined;
  loading = false;
  /** Why the wallet couldn't be loaded, translated. */
  error: string | undefined;
  gifts: readonly GiftInventoryItem[] | undefined;
  giftsFailed = false;

  private answer: JsonMap | undefined;
  private readonly walletLoads = new StaleGuard();
  private readonly giftLoads = new StaleGuard();

  constructor(
    private readonly api: OrvikApi,
    /**
     * Called with every response that is shown. Stale responses are left out, as they would bring back an old balance
     * in the header.
     */
    private readonly onWallet: (answer: JsonMap) => void,
    /** A wallet response that was already loaded for this user. */
    known?: JsonMap,
  ) {
    super();
    this.wallet = known && readWallet(known);
  }

  /** The first load is running, and there is nothing to show yet. */
  get waiting(): boolean {
    return this.loading && !this.wallet;
  }

  /** Never rejects. */
  async refresh(): Promise<void> {
    await Promise.all([this.loadGifts(), this.loadWallet()]);
  }

  /** Takes over a newer response that the header has loaded, for example after a recharge. */
  take(answer: JsonMap | undefined): void {
    if (!this.wallet || !answer?.wallet || answer === this.answer) return;
    this.show(answer);
    this.notify();
  }

  dispose(): void {
    this.walletLoads.end();
    this.giftLoads.end();
    this.clearListeners();
  }

  private show(answer: JsonMap): void {
    this.answer = answer;
    this.wallet = readWallet(answer);
  }

  private async loadWallet(): Promise<void> {
    const current = this.walletLoads.begin();
    this.loading = true;
    this.error = undefined;
    this.notify();
    try {
      const answer = await this.api.request('GET', '/wallet');
      if (!current()) return;
      this.show(answer);
      this.onWallet(answer);
    } catch (error) {
      if (!current()) return;
      this.wallet = undefined;
      this.error = failureText(error, tr('Não foi possível concluir. Tente novamente.'));
    }
    this.loading = false;
    this.notify();
  }

  private async loadGifts(): Promise<void> {
    const current = this.giftLoads.begin();
    if (this.giftsFailed) {
      this.giftsFailed = false;
      this.notify();
    }
    try {
      const gifts = giftInventory(await this.api.request('GET', '/wallet/inventory'));
      if (!current()) return;
      this.gifts = gifts;
    } catch {
      if (!current()) return;
      this.gifts = undefined;
      this.giftsFailed = true;
    }
    this.notify();
  }
}
