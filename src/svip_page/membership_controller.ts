import { type ApiFailure, connectionFailure, failureOf } from '../data/api_failure.ts';
import { type JsonMap, jsonAmount, jsonMap } from '../data/json.ts';
import { ServerClock } from '../data/server_clock.ts';
import { type LoadOptions, ServerState } from '../data/server_state.ts';
import { tr } from '../i18n/locale.ts';
import { OutfitCache } from '../people/outfit_cache.ts';
import { isShownOnPage, outcomeSnackBar } from '../session/outcome_snack_bar.ts';
import type { SessionController } from '../session/session_controller.ts';
import { savePreferences } from '../svip/save_preferences.ts';
import { callAt } from '../toolkit/call_at.ts';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { SharedWallet } from '../wallet/shared_wallet.ts';
import { isSameOffer, type SvipPlanOffer } from './plans/plan_offer.ts';
import { SvipPlanPurchase, unconfirmed } from './plans/svip_plan_purchase.ts';
import { readSvipState, type SvipState } from './svip_state.ts';

/** Preferences for frame and bubble, independent of the general style. */
export interface Appearance extends JsonMap {
  showAvatarFrame?: boolean;
  showLiveBubble?: boolean;
  /** Null means the same level as the general style. */
  frameStyleLevel?: number | null;
  bubbleStyleLevel?: number | null;
}

/** The polling interval in milliseconds while the page is visible. */
export const pollInterval = 30_000;

export const offerChanged = 'As condições do plano mudaram. Confira os valores atualizados.';

/** The user's SVIP membership: its state, its looks, and the plans that can be bought. */
export class MembershipController extends ServerState<SvipState> {
  saving = false;
  /** The plan that is being bought, from the tap until the purchase is settled or cancelled. */
  pendingOffer: SvipPlanOffer | undefined;
  /** Undefined in the public demo, which sells nothing. */
  readonly purchase: SvipPlanPurchase | undefined;

  protected override readonly keepsFailure = true;
  protected override readonly hidesQuietFailures = true;
  private readonly userId: string;
  private readonly showOutcome: ReturnType<typeof outcomeSnackBar>;
  private readonly clock = new ServerClock();
  private stopAwaitingEnd = () => {};
  private acceptedPurchase: JsonMap | undefined;
  private wasPaying = false;
  private disposed = false;

  constructor(session: SessionController) {
    super(session.api, connectionFailure('Não foi possível carregar o SVIP. Tente novamente.'));
    this.userId = session.user?.id ?? '';
    this.showOutcome = outcomeSnackBar(this.api, this);
    if (this.isDemo) return;
    this.purchase = new SvipPlanPurchase(this.api, {
      userId: this.userId,
      isCurrent: () => this.isOurs,
      isThere: () => isShownOnPage(this),
      onOutcome: (failure) => this.handleOutcome(failure),
    });
    this.purchase.subscribe(() => this.followPurchase());
  }

  /** Undefined until it is loaded. */
  get svip(): SvipState | undefined {
    return this.value;
  }

  get isDemo(): boolean {
    return this.api.effectiveDemo.enabled;
  }

  get buying(): boolean {
    return this.pendingOffer !== undefined;
  }

  /** A change or purchase is running. Other actions are disabled meanwhile. */
  get busy(): boolean {
    return this.saving || this.buying || this.purchase?.busy === true;
  }

  override async load(options?: LoadOptions): Promise<void> {
    if (this.saving || this.purchase?.busy || !this.isOurs) return;
    void this.purchase?.recall();
    await super.load(options);
  }

  /** Changes the worn level, the anonymity in rankings, or the looks of frame and bubble. Never rejects. */
  async equip({ level, anonymous, appearance }: { level?: number; anonymous?: boolean; appearance?: Appearance }) {
    if (this.busy || !this.svip || !this.isOurs) return;
    const showOutcome = outcomeSnackBar(this.api);
    this.cancelLoad();
    this.saving = true;
    this.notify();
    try {
      const response = await savePreferences(this.api, {
        ...(level !== undefined && { styleLevel: level }),
        ...(anonymous !== undefined && { anonymousRanking: anonymous }),
        ...appearance,
      });
      if (this.isOurs) this.accept(readSvipState(response));
      // Runs even if the page was left meanwhile, because other pages show these looks too.
      if (this.isSameSession()) OutfitCache.invalidate();
    } catch {
      showOutcome(tr('Não foi possível aplicar. Atualize e tente novamente.'));
    }
    this.saving = false;
    this.notify();
  }

  /** Whether a plan is still offered on the same terms. */
  isOffered(offer: SvipPlanOffer): boolean {
    const { svip } = this;
    return svip?.openMode === 'plan' && !svip.plan && svip.offers.some((now) => isSameOffer(now, offer));
  }

  /** Buys a plan if `confirm` resolves to true. It receives the balance. Never rejects. */
  async buyPlan(offer: SvipPlanOffer, confirm: (balance: bigint) => Promise<boolean>): Promise<void> {
    const { purchase, svip } = this;
    if (!purchase || this.busy || purchase.pending || svip?.openMode !== 'plan' || !this.isOurs) return;
    this.pendingOffer = offer;
    this.notify();
    try {
      const response = await this.api.request('GET', '/wallet');
      if (!this.isOurs) return;
      SharedWallet.of(this.api).sync(this.userId, response);
      if (!(await confirm(jsonAmount(jsonMap(response.wallet).balance))) || !this.isOurs) return;
      if (!this.isOffered(offer)) return showSnackBar(tr(offerChanged));
      const isBought = await purchase.purchase(offer);
      if (!isBought && !purchase.pending) await this.load();
    } catch (error) {
      if (this.isOurs) showSnackBar(failureOf(error, unconfirmed).message);
    } finally {
      this.pendingOffer = undefined;
      this.notify();
    }
  }

  override accept(svip: SvipState): void {
    this.clock.sync(svip.serverTime);
    super.accept(svip);
    this.waitForEnd();
  }

  override dispose(): void {
    this.disposed = true;
    this.stopAwaitingEnd();
    this.purchase?.dispose();
    super.dispose();
  }

  protected async read(): Promise<SvipState> {
    return readSvipState(await this.api.request('GET', '/svip'));
  }

  /** The page is still open, in the session that opened it. */
  private get isOurs(): boolean {
    return !this.disposed && this.isSameSession();
  }

  /** Removes expired content at once, according to the back-end's clock instead of the device's. */
  private waitForEnd(): void {
    this.stopAwaitingEnd();
    const now = () => this.clock.now ?? Date.now();
    const end = Math.min(...this.svip!.changeTimes.filter((time) => time > now()));
    this.stopAwaitingEnd = callAt(
      end,
      () => {
        this.value = undefined;
        this.notify();
        void this.load();
      },
      now,
    );
  }

  private followPurchase(): void {
    const { purchase } = this;
    if (!purchase || !this.isOurs) return;
    const { busy, result } = purchase;
    if (busy && !this.wasPaying) {
      // A running load may return the state from before the purchase.
      this.cancelLoad();
    }
    const hasEnded = this.wasPaying && !busy;
    this.wasPaying = busy;
    if (result && result !== this.acceptedPurchase) {
      this.acceptedPurchase = result;
      this.accept(readSvipState(jsonMap(result.svip)));
    }
    this.notify();
    if (hasEnded) void this.load({ quiet: true });
  }

  /**
   * Updates balance and looks, which appear on all pages. If the user has left this page, a snack bar shows the
   * outcome.
   */
  private handleOutcome(failure: ApiFailure | undefined): void {
    if (!this.isSameSession()) return;
    if (!failure) {
      OutfitCache.invalidate();
      void SharedWallet.of(this.api).load(this.userId);
    }
    // On another page, a bare connection error would not say that it is about the plan.
    const trouble = failure?.code === 'connection' ? tr(unconfirmed) : failure?.message;
    this.showOutcome(trouble ?? tr('Compra confirmada. Seu SVIP foi atualizado.'));
  }
}
