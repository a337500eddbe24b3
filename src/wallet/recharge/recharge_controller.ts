import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure } from '../../data/api_failure.ts';
import { type JsonMap, jsonList } from '../../data/json.ts';
import { randomUuid } from '../../data/uuid.ts';
import { tr } from '../../i18n/locale.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { PendingRecharge, pendingRechargeNotice, RechargeAttempt, UnreadableRecharge } from './pending_recharge.ts';
import { RechargeCatalog } from './recharge_catalog.ts';
import type { RechargeChannel } from './recharge_channel.ts';
import { type RechargeOrder, readRechargeOrder } from './recharge_order.ts';
import { gatewayOf, RechargePackage } from './recharge_package.ts';
import { RechargeSettlement } from './recharge_settlement.ts';

interface RechargeSetup {
  channel: RechargeChannel;
  userId: string;
}

const unrestored = 'Não foi possível recuperar a confirmação de recarga. Tente novamente.';
const unconfirmed =
  'Não foi possível confirmar a recarga. Toque em verificar: a mesma tentativa será consultada, sem duplicar o crédito.';

/**
 * Sells diamonds to one user. A confirmed purchase is an attempt: it is stored on the device before anything is sent,
 * and keeps its idempotency key until the back-end has settled it. So it is ordered only once, even after a crash or a
 * lost response.
 */
export class RechargeController extends Notifier {
  country = 'BR';
  currency = 'BRL';
  catalog: RechargeCatalog;
  /** The catalog has been loaded at least once. */
  catalogLoaded = false;
  /** The packages with their prices for the chosen payment method. */
  packages: readonly RechargePackage[] = [];
  paymentMethod: string | undefined;
  /** Some gateways require it. */
  phone = '';

  initialized = false;
  loading = false;
  resolving = false;
  loadingOrders = false;
  private errorSource: string | undefined;
  /** Kept separately, because it disappears when the packages load again. */
  private catalogErrorSource: string | undefined;
  /** The device's store couldn't be read at all, as opposed to a damaged record. */
  private deviceFails = false;
  private ordersErrorSource: string | undefined;

  readonly channel: RechargeChannel;
  private readonly isSameSession: () => boolean;
  private readonly pending: PendingRecharge;
  private readonly settlement: RechargeSettlement;
  private offers: readonly RechargePackage[] = [];
  private readonly catalogLoads = new StaleGuard();
  private disposed = false;

  constructor(
    private readonly api: OrvikApi,
    { channel, userId }: RechargeSetup,
  ) {
    super();
    this.channel = channel;
    this.isSameSession = api.watchSession();
    this.catalog = new RechargeCatalog({}, channel);
    this.pending = new PendingRecharge(api.base, userId);
    this.settlement = new RechargeSettlement(
      api,
      this.pending,
      () => this.isUsable,
      (attempt) => this.showMarketOf(attempt),
    );
  }

  /** The confirmed purchase that isn't settled yet. Until then, nothing else can be bought. */
  get attempt(): RechargeAttempt | undefined {
    return this.settlement.attempt;
  }

  /** The order of the current or else the last attempt. */
  get order(): RechargeOrder | undefined {
    return this.settlement.order;
  }

  /** Newest first. */
  get orders(): readonly RechargeOrder[] {
    return this.settlement.orders;
  }

  get error(): string | undefined {
    const source = this.errorSource ?? this.catalogErrorSource;
    if (source === undefined) return undefined;
    const said = tr(source);
    if (this.errorSource !== unrestored || !this.deviceFails) return said;
    const advice =
      'Se o problema continuar, libere espaço no dispositivo ou permita que o navegador salve dados do Orvik.';
    return `${said} ${tr(advice)}`;
  }

  get ordersError(): string | undefined {
    return this.ordersErrorSource === undefined ? undefined : tr(this.ordersErrorSource);
  }

  /** A real gateway takes the payment, not the simulation. */
  get externalPayment(): boolean {
    return this.attempt ? this.attempt.isExternal : (this.paymentMethod?.includes(':') ?? false);
  }

  /**
   * Diamonds are sold through the device's store, because this channel has no simulation and no older order is open.
   */
  get sellsThroughStore(): boolean {
    return this.channel !== 'web' && this.catalogLoaded && !this.catalog.simulationEnabled && !this.attempt;
  }

  get canPurchase(): boolean {
    const { paymentMethod, catalog } = this;
    const isOffered = paymentMethod !== undefined && catalog.paymentMethods.includes(paymentMethod);
    if (this.externalPayment) return this.channel === 'web' && isOffered;
    return catalog.simulationEnabled && (isOffered || (catalog.isPlain && paymentMethod === undefined));
  }

  /** Real money is taken: neither a simulation nor a gateway's sandbox. */
  get takesMoney(): boolean {
    const environment = this.attempt?.offer.offer._paymentEnvironment ?? this.paymentEnvironment;
    return this.externalPayment && environment !== 'sandbox';
  }

  /** Market, payment method and package can't be changed now. */
  get isLocked(): boolean {
    return this.attempt !== undefined || this.resolving || this.loading;
  }

  get awaitingPayment(): boolean {
    return this.order?.status === 'pending';
  }

  /** Restores an unsettled purchase and loads the catalog. Further calls only reload the catalog. */
  async initialize(): Promise<void> {
    if (!this.isUsable || this.loading) return;
    if (this.initialized) return this.loadCatalog({ preserveError: true });
    this.loading = true;
    this.notify();
    let attempt: RechargeAttempt | undefined;
    try {
      attempt = await this.pending.read();
      this.initialized = this.isUsable;
    } catch (error) {
      this.errorSource = unrestored;
      this.deviceFails = !(error instanceof UnreadableRecharge);
    }
    this.loading = false;
    if (!this.initialized) return this.notify();
    if (attempt) {
      this.settlement.attempt = attempt;
      this.showMarketOf(attempt);
    }
    const isCredited = await this.resolve(false);
    // `resolve` has already reloaded the catalog if the recharge was credited.
    await Promise.all([isCredited || this.loadCatalog(), this.loadOrders()]);
  }

  /** Can also change the market, unless there is an unsettled purchase. */
  async loadCatalog({ preserveError = false, country = this.country, currency = this.currency } = {}): Promise<void> {
    if (this.disposed || this.resolving) return;
    // A background reload of the same packages. The panel stays usable meanwhile.
    const isRenewal =
      preserveError &&
      !this.loading &&
      this.packages.length > 0 &&
      country === this.country &&
      currency === this.currency;
    if (!this.attempt) {
      this.country = country;
      this.currency = currency;
      if (!preserveError) this.errorSource = this.catalogErrorSource = undefined;
    }
    const isCurrent = this.catalogLoads.begin();
    this.loading = !isRenewal;
    this.notify();
    try {
      const market = `channel=${this.channel}&country=${this.country}&currency=${this.currency}`;
      const response = await this.api.request('GET', `/recharge/catalog?${market}`);
      if (!isCurrent()) return;
      if (this.isSameSession()) this.show(new RechargeCatalog(response, this.channel));
    } catch (error) {
      if (!isCurrent()) return;
      this.offers = [];
      this.pricePackages();
      this.catalogErrorSource = sourceOf(error, 'Não foi possível carregar os pacotes.');
    }
    this.loading = false;
    this.notify();
  }

  selectPayment(key: string): void {
    if (this.resolving || this.loading || this.attempt || !this.catalog.paymentMethods.includes(key)) return;
    this.paymentMethod = key;
    this.pricePackages();
    this.notify();
  }

  /** Orders a package that the user has confirmed. Returns whether the diamonds are credited already. */
  async purchase(chosen: RechargePackage): Promise<boolean> {
    if (!this.isUsable || this.resolving || this.loading || !this.initialized || !this.canPurchase) return false;
    if (this.attempt) return this.resolve(true);
    if (!this.isOffered(chosen)) return false;
    const offer = { ...chosen.offer, _paymentEnvironment: this.paymentEnvironment ?? null };
    this.settlement.attempt = new RechargeAttempt(this.orderOf(chosen), new RechargePackage(offer));
    this.settlement.order = undefined;
    return this.resolve(true, { fresh: true });
  }

  /**
   * Requests the status of the attempt and returns whether it was credited. With `submit`, the order is sent if the
   * back-end has none. `fresh` marks an attempt that was never sent.
   */
  async resolve(submit: boolean, { fresh = false } = {}): Promise<boolean> {
    if (!this.isUsable || this.resolving || !this.attempt) return false;
    const showOutcome = outcomeSnackBar(this.api, this);
    this.resolving = true;
    this.notify();
    let order: RechargeOrder | undefined;
    let trouble: string | undefined;
    try {
      order = await this.settlement.settle(this.attempt, submit, fresh);
      if (!order && this.attempt) trouble = pendingRechargeNotice;
    } catch (error) {
      const isRefused = !this.attempt || (error instanceof ApiFailure && error.status >= 400 && error.status < 500);
      trouble = isRefused ? sourceOf(error, unconfirmed) : unconfirmed;
    }
    // The attempt is closed, so this is the last chance to show what went wrong.
    if (trouble !== undefined && !this.attempt) showOutcome(tr(trouble));
    // Only replaced now: cleared at the start, the error would flicker with every poll.
    this.errorSource = trouble;
    this.resolving = false;
    const isCredited = order?.status === 'credited';
    if (isCredited) await this.loadCatalog();
    else this.notify();
    return isCredited;
  }

  async loadOrders(): Promise<void> {
    if (!this.isUsable || this.loadingOrders) return;
    this.loadingOrders = true;
    this.ordersErrorSource = undefined;
    this.notify();
    try {
      const { orders } = await this.api.request('GET', '/wallet/recharges');
      if (this.isUsable) this.settlement.orders = jsonList(orders).map(readRechargeOrder);
    } catch (error) {
      this.ordersErrorSource = sourceOf(error, 'Não foi possível carregar seus pedidos. Tente novamente.');
    }
    this.loadingOrders = false;
    this.notify();
  }

  /** An unsettled attempt stays on the device and is restored next time. */
  dispose(): void {
    this.disposed = true;
    this.catalogLoads.end();
    this.clearListeners();
  }

  private get isUsable(): boolean {
    return !this.disposed && this.isSameSession();
  }

  private get paymentEnvironment(): string | undefined {
    return this.catalog.environments.get(this.paymentMethod ?? '');
  }

  private show(catalog: RechargeCatalog): void {
    this.catalog = catalog;
    this.catalogLoaded = true;
    this.offers = catalog.packages;
    const { paymentMethods } = catalog;
    if (!paymentMethods.includes(this.paymentMethod ?? '')) this.paymentMethod = paymentMethods[0];
    this.pricePackages();
    this.catalogErrorSource = undefined;
  }

  private pricePackages(): void {
    this.packages = this.offers.flatMap((offer) => offer.forPayment(this.paymentMethod) ?? []);
  }

  private isOffered(chosen: RechargePackage): boolean {
    const { currency, country, channel } = chosen;
    const isOfThisMarket =
      currency === this.currency && (country === this.country || country === '*') && channel === this.channel;
    return isOfThisMarket && this.packages.some((offer) => offer.sameQuote(chosen));
  }

  private orderOf({ id, revision }: RechargePackage): JsonMap {
    const { gateway, method } = gatewayOf(this.paymentMethod);
    const body: JsonMap = {};
    if (needsPhone(this.paymentMethod)) body.phone = this.phone.trim();
    Object.assign(body, {
      packageId: id,
      revision,
      country: this.country,
      currency: this.currency,
      channel: this.channel,
      requestKey: randomUuid(),
    });
    if (method !== undefined) body.paymentMethod = method;
    return Object.assign(body, { gateway });
  }

  /** Shows the market and payment method of a purchase from an earlier run or another tab. */
  private showMarketOf(attempt: RechargeAttempt): void {
    const { country, currency, phone } = attempt.body;
    this.country = String(country);
    this.currency = String(currency);
    this.phone = typeof phone === 'string' ? phone : '';
    this.paymentMethod = attempt.paymentKey;
  }
}

/** Whether a payment method requires a phone number. */
export function needsPhone(paymentKey: string | undefined): boolean {
  return paymentKey?.startsWith('cashfree:') ?? false;
}

function sourceOf(error: unknown, otherwise: string): string {
  return error instanceof ApiFailure ? error.source : otherwise;
}
