import { ApiFailure } from '../../data/api_failure.ts';
import { type JsonMap, jsonList, requiredMap, requiredText } from '../../data/json.ts';
import { randomUuid } from '../../data/uuid.ts';
import { tr } from '../../i18n/locale.ts';
import { isShownOnPage, outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import { SharedWallet } from '../shared_wallet.ts';
import { PurchaseBuyers } from './purchase_buyers.ts';
import type { StorePlatform, StoreProduct, StorePurchase } from './store_platform.ts';

const retryDelay = 30_000;
const store = 'google_play';

/**
 * Sells diamonds through the device's store. The back-end provides the packages and credits the diamonds; the store
 * takes the money. So that no payment gets lost, every paid purchase is reported to the back-end again until it is
 * settled, even if it was paid while the app was closed, offline or signed out.
 */
export class StoreBilling extends Notifier {
  /** The packages that the back-end sells here and the store knows. */
  packages: readonly JsonMap[] = [];
  products: ReadonlyMap<string, StoreProduct> = new Map();
  loading = false;
  /** True while a purchase is being opened, or waits for its payment or for the back-end. */
  awaitingStore = false;
  ready = false;
  /** Counts the purchases that were credited to the signed-in user. */
  creditedCount = 0;

  /** The session that this state belongs to. */
  private owner: string | undefined;
  private messageNow: (() => string) | undefined;
  /** Paid purchases that aren't settled yet, of all users of this device, by token. */
  private readonly purchases = new Map<string, StorePurchase>();
  private readonly verifying = new Set<string>();
  private readonly credited = new Set<string>();
  /** Outdated when the store reports that a purchase failed or was cancelled. */
  private readonly waits = new StaleGuard();
  private readonly cleanups: Array<() => void>;
  private disposed = false;

  constructor(
    private readonly session: SessionController,
    private readonly platform: StorePlatform,
    private readonly buyers = new PurchaseBuyers(),
  ) {
    super();
    const timer = setInterval(() => {
      if (appLifecycle.state === 'resumed') void this.retryPurchases();
    }, retryDelay);
    this.cleanups = [
      () => clearInterval(timer),
      session.subscribe(() => this.sessionChanged()),
      appLifecycle.subscribe(() => {
        if (appLifecycle.state !== 'resumed') return;
        void this.retryPurchases();
        // A pending purchase may have been paid meanwhile, for example in cash at a shop.
        this.restorePurchases().catch(logFailure('store: purchases not restored'));
      }),
      platform.listen({
        purchases: (purchases) => this.receive(purchases),
        failed: () => {
          this.awaitingStore = false;
          this.showMessage(() => tr('A loja está indisponível. Tente verificar novamente.'));
          this.notify();
        },
      }),
    ];
    this.sessionChanged();
  }

  get label(): string {
    return tr('Google Play');
  }

  /** The status message, in the current language. */
  get message(): string | undefined {
    return this.messageNow?.();
  }

  private showMessage(message: (() => string) | undefined): void {
    this.messageNow = message;
  }

  private showFailure(error: unknown, otherwise: () => string): void {
    this.showMessage(error instanceof ApiFailure ? () => error.message : otherwise);
  }

  private isCurrent(owner: string): boolean {
    return !this.disposed && this.session.owner === owner;
  }

  private sessionChanged(): void {
    const { owner } = this.session;
    if (owner === this.owner) return;
    this.owner = owner;
    this.empty();
    this.awaitingStore = false;
    this.showMessage(undefined);
    this.notify();
    void this.load();
  }

  private empty(): void {
    this.ready = false;
    this.packages = [];
    this.products = new Map();
  }

  /** `keepMessage` leaves the message about a purchase that was just shown. */
  async load({ keepMessage = false } = {}): Promise<void> {
    const { owner } = this;
    if (this.disposed || this.loading || owner === undefined) return;
    this.loading = true;
    if (!keepMessage) this.showMessage(undefined);
    this.notify();
    try {
      // Restores paid purchases even if the catalog fails to load.
      const [catalog, isAvailable] = await Promise.all([
        this.session.api.request('GET', `/billing/catalog?store=${store}`),
        this.restorePurchases(),
      ]);
      if (this.isCurrent(owner)) await this.applyCatalog(owner, catalog, isAvailable);
    } catch (error) {
      logStep('store: catalog not loaded', error);
      if (this.isCurrent(owner)) {
        this.empty();
        this.showFailure(error, () => tr('Não foi possível consultar a {0}. Tente novamente.', [this.label]));
      }
    }
    this.loading = false;
    this.notify();
    // Another user has signed in meanwhile.
    if (this.owner !== owner) void this.load();
  }

  private async applyCatalog(owner: string, catalog: JsonMap, isAvailable: boolean): Promise<void> {
    const ready = isAvailable && catalog.ready === true;
    const entries = ready ? jsonList(catalog.packages).map((entry) => requiredMap(entry, 'package')) : [];
    if (entries.length === 0) {
      this.empty();
      this.ready = ready;
      this.showMessage(() =>
        ready
          ? tr('Nenhum pacote disponível para sua conta.')
          : tr('Compras pela {0} ainda não estão disponíveis.', [this.label]),
      );
      return;
    }
    const ids = new Set(entries.map((entry) => requiredText(entry, 'productId')));
    const products = await this.platform.products([...ids]);
    if (!this.isCurrent(owner)) return;
    this.ready = true;
    this.products = new Map(products.map((product) => [product.id, product]));
    this.packages = entries.filter((entry) => this.products.has(requiredText(entry, 'productId')));
    if (this.packages.length === 0) {
      this.showMessage(() => tr('Nenhum pacote disponível na sua loja. Tente novamente mais tarde.'));
    }
  }

  /** Opens the store's payment page for one of `packages`. The outcome arrives as an event of the store. */
  async buy(entry: JsonMap): Promise<void> {
    const { owner } = this;
    const userId = this.session.user?.id;
    if (!this.ready || this.awaitingStore || this.loading || owner === undefined || userId === undefined) return;
    const isOnSale = this.packages.some(
      ({ productId, revision }) => productId === entry.productId && revision === entry.revision,
    );
    const product = this.products.get(String(entry.productId));
    if (!product || !isOnSale || !this.isCurrent(owner)) return;
    this.awaitingStore = true;
    this.showMessage(undefined);
    this.notify();
    try {
      const body = { store, productId: product.id, revision: entry.revision, requestKey: randomUuid() };
      const response = await this.session.api.request('POST', '/billing/intents', { body });
      const intentId = requiredText(response, 'intentId');
      await this.buyers.add(intentId, userId).catch(logFailure('store: buyer not stored'));
      if (!this.isCurrent(owner)) return;
      // If the user has left this page, the payment page would open unexpectedly over another one.
      const isOpen = isShownOnPage(this) && (await this.platform.buy(product.id, intentId));
      if (!this.isCurrent(owner)) return;
      if (!isOpen) {
        this.awaitingStore = false;
        this.showMessage(() => tr('A compra não foi iniciada. Tente novamente.'));
      }
    } catch (error) {
      logStep('store: purchase not opened', error);
      if (!this.isCurrent(owner)) return;
      this.awaitingStore = false;
      this.showFailure(error, () => tr('Não foi possível abrir a compra na loja.'));
    }
    this.notify();
  }

  private receive(purchases: StorePurchase[]): void {
    for (const purchase of purchases) {
      switch (purchase.status) {
        case 'pending':
          void this.awaitPayment(purchase);
          break;
        case 'error':
          this.stopWaiting();
          this.showMessage(() => tr('A compra não foi concluída pela loja. Verifique novamente.'));
          break;
        case 'cancelled':
          this.stopWaiting();
          this.showMessage(() => tr('Compra cancelada. Nenhuma nova recarga foi confirmada.'));
          break;
        default:
          this.purchases.set(purchase.token, purchase);
      }
    }
    this.notify();
    void this.retryPurchases();
  }

  /**
   * The store reports a pending purchase for days, whichever user is signed in. Only its buyer is blocked from buying.
   */
  private async awaitPayment(purchase: StorePurchase): Promise<void> {
    const { owner } = this;
    const isStillSo = this.waits.watch();
    const isOwn = await this.isOwn(purchase);
    if (!isOwn || !isStillSo() || owner === undefined || !this.isCurrent(owner)) return;
    this.awaitingStore = true;
    this.showMessage(() => tr('Pagamento pendente na {0}. Aguarde a confirmação.', [this.label]));
    this.notify();
  }

  private stopWaiting(): void {
    this.waits.end();
    this.awaitingStore = false;
  }

  /** Returns whether the store is available. */
  private async restorePurchases(): Promise<boolean> {
    const isAvailable = await this.platform.isAvailable();
    if (isAvailable) {
      await this.platform.restorePurchases();
      await this.retryPurchases();
    }
    return isAvailable;
  }

  /** Reports all unsettled purchases to the back-end. */
  async retryPurchases(): Promise<void> {
    const { owner } = this;
    if (owner === undefined) return;
    for (const token of [...this.purchases.keys()]) {
      const purchase = this.purchases.get(token);
      if (!purchase || this.verifying.has(token)) continue;
      if (!this.isCurrent(owner)) return;
      this.verifying.add(token);
      await this.verify(purchase, owner);
      this.verifying.delete(token);
      this.notify();
    }
  }

  /** The back-end credits the user who began the purchase. Only that user gets a message. */
  private async verify(purchase: StorePurchase, owner: string): Promise<void> {
    const { token } = purchase;
    const isOwn = await this.isOwn(purchase);
    if (!this.isCurrent(owner)) return;
    const showOutcome = outcomeSnackBar(this.session.api, this);
    const showStatus = (message: () => string, { ended = false } = {}) => {
      if (!isOwn) return;
      if (ended) this.awaitingStore = false;
      this.showMessage(message);
      if (ended) showOutcome(message());
    };
    if (token === '') {
      return showStatus(() => tr('A loja não retornou o comprovante. Entre em contato com o suporte.'));
    }
    try {
      const body = { store, receipt: token };
      const { status, finalized } = await this.session.api.request('POST', '/billing/verify', { body });
      if (!this.isCurrent(owner)) return;
      if (status === 'credited' && finalized === true) {
        this.purchases.delete(token);
        if (isOwn && !this.credited.has(token)) this.creditedCount++;
        if (isOwn) void SharedWallet.of(this.session.api).load(this.session.user?.id);
        this.credited.add(token);
        showStatus(() => tr('Recarga confirmada. Diamantes adicionados à sua carteira.'), { ended: true });
      } else if (status === 'revoked') {
        this.purchases.delete(token);
        showStatus(() => tr('Esta compra foi cancelada ou estornada pela loja.'), { ended: true });
      } else {
        showStatus(() => tr('Compra em verificação. Não é necessário comprar novamente.'));
      }
    } catch (error) {
      logStep('store: purchase not verified', error);
      if (!this.isCurrent(owner) || !isOwn) return;
      this.awaitingStore = false;
      this.showFailure(error, () =>
        tr('Compra aguardando verificação. Tente novamente; o crédito não será duplicado.'),
      );
    }
  }

  private async isOwn({ accountId }: StorePurchase): Promise<boolean> {
    if (accountId === undefined) return true;
    const buyer = await this.buyers.find(accountId).catch(() => undefined);
    return buyer === undefined || buyer === this.session.user?.id;
  }

  dispose(): void {
    this.disposed = true;
    for (const end of this.cleanups.splice(0)) end();
    this.clearListeners();
  }
}
