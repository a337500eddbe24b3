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

const retryTime = 30_000;
const store = 'google_play';

/**
 * Sells diamonds through the device's store. The back-end says what is on sale and credits it; the store takes the money.
 * Between the two nothing gets lost: every paid purchase is shown to the back-end again and again until it has settled
 * it, also one that was paid for while the app was closed, offline or without anybody signed in.
 */
export class StoreBilling extends Notifier {
  /** What the back-end sells here and the store knows. */
  packages: readonly JsonMap[] = [];
  products: ReadonlyMap<string, StoreProduct> = new Map();
  loading = false;
  /** A purchase is being opened, waits for its payment or for the back-end. */
  awaitingStore = false;
  ready = false;
  /** Grows with every purchase that is credited to the person in front. */
  creditedCount = 0;

  /** Whose state this is. */
  private owner: string | undefined;
  private messageNow: (() => string) | undefined;
  /** Paid and not settled yet, whoever paid. */
  private readonly purchases = new Map<string, StorePurchase>();
  private readonly verifying = new Set<string>();
  private readonly credited = new Set<string>();
  /** Ends with whatever the store says to be over. */
  private readonly waits = new StaleGuard();
  private readonly endings: Array<() => void>;
  private disposed = false;

  constructor(
    private readonly session: SessionController,
    private readonly platform: StorePlatform,
    private readonly buyers = new PurchaseBuyers(),
  ) {
    super();
    const timer = setInterval(() => {
      if (appLifecycle.state === 'resumed') void this.retryPurchases();
    }, retryTime);
    this.endings = [
      () => clearInterval(timer),
      session.addListener(() => this.sessionChanged()),
      appLifecycle.addListener(() => {
        if (appLifecycle.state !== 'resumed') return;
        void this.retryPurchases();
        // What was pending may have been paid for in the meantime, at a cash desk for example.
        this.restorePurchases().catch(logFailure('store: nothing restored'));
      }),
      platform.listen({
        purchases: (purchases) => this.receive(purchases),
        failed: () => {
          this.awaitingStore = false;
          this.say(() => tr('A loja está indisponível. Tente verificar novamente.'));
          this.notify();
        },
      }),
    ];
    this.sessionChanged();
  }

  get label(): string {
    return tr('Google Play');
  }

  /** What there is to say, in the person's language of now. */
  get message(): string | undefined {
    return this.messageNow?.();
  }

  private say(message: (() => string) | undefined): void {
    this.messageNow = message;
  }

  private sayFailure(error: unknown, otherwise: () => string): void {
    this.say(error instanceof ApiFailure ? () => error.message : otherwise);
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
    this.say(undefined);
    this.notify();
    void this.load();
  }

  private empty(): void {
    this.ready = false;
    this.packages = [];
    this.products = new Map();
  }

  /** `keepMessage`: the person has just been told what became of a purchase. */
  async load({ keepMessage = false } = {}): Promise<void> {
    const { owner } = this;
    if (this.disposed || this.loading || owner === undefined) return;
    this.loading = true;
    if (!keepMessage) this.say(undefined);
    this.notify();
    try {
      // Paid purchases are looked for even if the catalogue can't be had.
      const [catalogue, isAvailable] = await Promise.all([
        this.session.api.request('GET', `/billing/catalog?store=${store}`),
        this.restorePurchases(),
      ]);
      if (this.isCurrent(owner)) await this.applyCatalogue(owner, catalogue, isAvailable);
    } catch (error) {
      logStep('store: no catalogue', error);
      if (this.isCurrent(owner)) {
        this.empty();
        this.sayFailure(error, () => tr('Não foi possível consultar a {0}. Tente novamente.', [this.label]));
      }
    }
    this.loading = false;
    this.notify();
    // Somebody else has come meanwhile.
    if (this.owner !== owner) void this.load();
  }

  private async applyCatalogue(owner: string, catalogue: JsonMap, isAvailable: boolean): Promise<void> {
    const ready = isAvailable && catalogue.ready === true;
    const entries = ready ? jsonList(catalogue.packages).map((entry) => requiredMap(entry, 'package')) : [];
    if (entries.length === 0) {
      this.empty();
      this.ready = ready;
      this.say(() =>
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
      this.say(() => tr('Nenhum pacote disponível na sua loja. Tente novamente mais tarde.'));
    }
  }

  /** Opens the store's purchase page for one of `packages`. How it ends comes from the store. */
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
    this.say(undefined);
    this.notify();
    try {
      const body = { store, productId: product.id, revision: entry.revision, requestKey: randomUuid() };
      const answer = await this.session.api.request('POST', '/billing/intents', { body });
      const intentId = requiredText(answer, 'intentId');
      await this.buyers.add(intentId, userId).catch(logFailure('store: buyer not kept'));
      if (!this.isCurrent(owner)) return;
      // Over another page, the store's would ask for money that nobody there wanted to pay.
      const isOpen = isShownOnPage(this) && (await this.platform.buy(product.id, intentId));
      if (!this.isCurrent(owner)) return;
      if (!isOpen) {
        this.awaitingStore = false;
        this.say(() => tr('A compra não foi iniciada. Tente novamente.'));
      }
    } catch (error) {
      logStep('store: purchase not opened', error);
      if (!this.isCurrent(owner)) return;
      this.awaitingStore = false;
      this.sayFailure(error, () => tr('Não foi possível abrir a compra na loja.'));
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
          this.say(() => tr('A compra não foi concluída pela loja. Verifique novamente.'));
          break;
        case 'cancelled':
          this.stopWaiting();
          this.say(() => tr('Compra cancelada. Nenhuma nova recarga foi confirmada.'));
          break;
        default:
          this.purchases.set(`${store}:${purchase.token}`, purchase);
      }
    }
    this.notify();
    void this.retryPurchases();
  }

  /** The store tells of it for days, to whoever is signed in. It keeps only its buyer from buying more. */
  private async awaitPayment(purchase: StorePurchase): Promise<void> {
    const { owner } = this;
    const isStillSo = this.waits.watch();
    const isOwn = await this.isOwn(purchase);
    if (!isOwn || !isStillSo() || owner === undefined || !this.isCurrent(owner)) return;
    this.awaitingStore = true;
    this.say(() => tr('Pagamento pendente na {0}. Aguarde a confirmação.', [this.label]));
    this.notify();
  }

  private stopWaiting(): void {
    this.waits.end();
    this.awaitingStore = false;
  }

  /** Gives whether the store is there. */
  private async restorePurchases(): Promise<boolean> {
    const isAvailable = await this.platform.isAvailable();
    if (isAvailable) {
      await this.platform.restorePurchases();
      await this.retryPurchases();
    }
    return isAvailable;
  }

  /** Shows the back-end every purchase that it hasn't settled yet. */
  async retryPurchases(): Promise<void> {
    const { owner } = this;
    if (owner === undefined) return;
    for (const key of [...this.purchases.keys()]) {
      const purchase = this.purchases.get(key);
      if (!purchase || this.verifying.has(key)) continue;
      if (!this.isCurrent(owner)) return;
      this.verifying.add(key);
      await this.verify(key, purchase, owner);
      this.verifying.delete(key);
      this.notify();
    }
  }

  /** The back-end credits whoever began the purchase. Only if that is the person in front are they told. */
  private async verify(key: string, purchase: StorePurchase, owner: string): Promise<void> {
    const isOwn = await this.isOwn(purchase);
    if (!this.isCurrent(owner)) return;
    const tellElsewhere = outcomeSnackBar(this.session.api, this);
    const tell = (message: () => string, { ended = false } = {}) => {
      if (!isOwn) return;
      if (ended) this.awaitingStore = false;
      this.say(message);
      if (ended) tellElsewhere(message());
    };
    if (purchase.token === '') {
      return tell(() => tr('A loja não retornou o comprovante. Entre em contato com o suporte.'));
    }
    try {
      const body = { store, receipt: purchase.token };
      const { status, finalized } = await this.session.api.request('POST', '/billing/verify', { body });
      if (!this.isCurrent(owner)) return;
      if (status === 'credited' && finalized === true) {
        this.purchases.delete(key);
        if (isOwn && !this.credited.has(key)) this.creditedCount++;
        if (isOwn) void SharedWallet.of(this.session.api).load(this.session.user?.id);
        this.credited.add(key);
        tell(() => tr('Recarga confirmada. Diamantes adicionados à sua carteira.'), { ended: true });
      } else if (status === 'revoked') {
        this.purchases.delete(key);
        tell(() => tr('Esta compra foi cancelada ou estornada pela loja.'), { ended: true });
      } else {
        tell(() => tr('Compra em verificação. Não é necessário comprar novamente.'));
      }
    } catch (error) {
      logStep('store: purchase not verified', error);
      if (!this.isCurrent(owner) || !isOwn) return;
      this.awaitingStore = false;
      this.sayFailure(error, () => tr('Compra aguardando verificação. Tente novamente; o crédito não será duplicado.'));
    }
  }

  private async isOwn({ accountId }: StorePurchase): Promise<boolean> {
    if (accountId === undefined) return true;
    const buyer = await this.buyers.find(accountId).catch(() => undefined);
    return buyer === undefined || buyer === this.session.user?.id;
  }

  dispose(): void {
    this.disposed = true;
    for (const end of this.endings.splice(0)) end();
    this.clearListeners();
  }
}
