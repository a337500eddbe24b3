import type { OrvikApi } from '../../data/api.ts';
import { failureText } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import { type GiftInventoryItem, giftInventory } from '../../gifts/owned_gifts.ts';
import { tr } from '../../i18n/locale.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { readWallet, type WalletAnswer } from './wallet_answer.ts';

/** Balances, movements and owned gifts of one person. Whoever follows them makes an overview of their own. */
export class WalletOverview extends Notifier {
  /** The last answer; it stays in sight while the next one is awaited. */
  wallet: WalletAnswer | undefined;
  loading = false;
  /** Why there is none, ready to be shown. */
  error: string | undefined;
  gifts: readonly GiftInventoryItem[] | undefined;
  giftsFailed = false;

  private answer: JsonMap | undefined;
  private readonly walletLoads = new StaleGuard();
  private readonly giftLoads = new StaleGuard();

  constructor(
    private readonly api: OrvikApi,
    /** Hears of every answer that is shown, and of no other: late ones would take the header back in time. */
    private readonly onWallet: (answer: JsonMap) => void,
    /** What is known of this person's wallet already. */
    known?: JsonMap,
  ) {
    super();
    this.wallet = known && readWallet(known);
  }

  /** No answer is in sight, and one is awaited. */
  get waiting(): boolean {
    return this.loading && !this.wallet;
  }

  /** Never fails. */
  async refresh(): Promise<void> {
    await Promise.all([this.loadGifts(), this.loadWallet()]);
  }

  /** Takes over what the headers have heard since, such as a recharge that was paid for meanwhile. */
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
