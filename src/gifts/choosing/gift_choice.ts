import type { OrvikApi } from '../../data/api.ts';
import { tr } from '../../i18n/locale.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { LiveGift, LiveGiftCategory } from '../live_gift.ts';
import { type GiftInventoryItem, giftInventory } from '../owned_gifts.ts';

/** Whether a gift is paid with diamonds or taken from the user's inventory. */
export type GiftSource = 'wallet' | 'inventory';

/** A gift whose sending isn't confirmed. Another tab may have sent it. */
export interface PendingGift {
  /** Undefined if it has left the catalog. */
  readonly gift: LiveGift | undefined;
  readonly quantity: number;
  readonly source: GiftSource;
}

/** The state of an open gift panel: the chosen gift, its quantity and how it is paid. */
export abstract class GiftChoice extends Notifier {
  sending = false;
  sent = false;
  inventoryState: 'loading' | 'ready' | 'failed' = 'loading';

  /** Why the last gift wasn't sent or confirmed. */
  error: string | undefined;

  /** Called when an unconfirmed gift turns out to have arrived. */
  onArrived: (() => void) | undefined;

  protected chosen: LiveGift | undefined;
  protected chosenSource: GiftSource = 'wallet';
  protected chosenQuantity = 1;
  private categoryId: string | undefined;
  private inventory: readonly GiftInventoryItem[] = [];
  private readonly inventoryLoads = new StaleGuard();
  private isRetry = false;
  /**
   * The user tried to send a gift that `refusal` doesn't allow. It is shown until they fix it, for example with a
   * recharge.
   */
  private wasRefused = false;
  private wasPending = false;

  protected constructor(
    readonly api: OrvikApi,
    private readonly maxQuantity: number,
  ) {
    super();
  }

  abstract get catalog(): readonly LiveGift[];
  abstract get categories(): readonly LiveGiftCategory[];
  abstract get balance(): bigint;
  /** The gift whose sending isn't confirmed. Until it is, only this one can be sent again. */
  abstract get pending(): PendingGift | undefined;
  /** Sends the chosen gift, or retries the pending one. Resolves with an error message, if any. */
  protected abstract deliver(): Promise<string | undefined>;

  get isPending(): boolean {
    return this.pending !== undefined;
  }

  /** The pending gift needs a retry. During a first attempt this is false. */
  get isUnconfirmed(): boolean {
    return this.isPending && (!this.sending || this.isRetry);
  }

  /** Prevents changes while a gift is pending: they wouldn't apply to it. */
  get isLocked(): boolean {
    return this.sending || this.isPending;
  }

  get source(): GiftSource {
    return this.pending?.source ?? this.chosenSource;
  }

  get offered(): readonly LiveGift[] {
    if (this.source === 'wallet') return this.catalog;
    return this.owned;
  }

  protected get owned(): readonly LiveGift[] {
    return this.inventory.filter((item) => this.canBeGiven(item)).map(({ gift }) => gift);
  }

  /** Categories with at least one gift. */
  get filledCategories(): readonly LiveGiftCategory[] {
    const filled = new Set(this.offered.map(({ categoryId }) => categoryId));
    return this.categories.filter(({ id }) => filled.has(id));
  }

  /** Undefined shows all categories. */
  get category(): LiveGiftCategory | undefined {
    return this.filledCategories.find(({ id }) => id === this.categoryId);
  }

  get shown(): readonly LiveGift[] {
    const { category } = this;
    return category ? this.offered.filter(({ categoryId }) => categoryId === category.id) : this.offered;
  }

  /** The chosen gift from the latest catalog, since its price may have changed. */
  get gift(): LiveGift | undefined {
    if (this.pending) return this.pending.gift;
    return this.chosen && this.offered.find(({ id }) => id === this.chosen?.id);
  }

  get quantity(): number {
    return this.pending?.quantity ?? this.chosenQuantity;
  }

  get quantityLimit(): number {
    return this.gift?.quantityLimit(this.maxQuantity) ?? this.maxQuantity;
  }

  get cost(): bigint {
    return (this.gift?.diamonds ?? 0n) * BigInt(this.quantity);
  }

  get isTooExpensive(): boolean {
    return this.source === 'wallet' && !this.isPending && this.cost > this.balance;
  }

  get canSend(): boolean {
    if (this.sending || this.sent || !this.gift) return false;
    return this.isPending || this.source === 'wallet' || this.ownsEnough;
  }

  /** The translated reason why the gift can't be sent. */
  get problem(): string | undefined {
    const problem = this.error ?? (this.wasRefused ? this.refusal : undefined);
    if (problem !== undefined) return problem;
    if (this.source !== 'inventory' || this.isLocked || this.sent) return undefined;
    if (this.inventoryState === 'failed') return tr('Não foi possível consultar seus presentes. Tente novamente.');
    const lacksSome = this.inventoryState === 'ready' && this.gift && !this.ownsEnough;
    return lacksSome ? tr('Você não tem essa quantidade em Meus presentes.') : undefined;
  }

  /** A translated note about extra benefits of the gift. */
  get notice(): string | undefined {
    return undefined;
  }

  ownedQuantity(giftId: string): number {
    return this.inventory.find(({ gift, enabled }) => enabled && gift.id === giftId)?.quantity ?? 0;
  }

  chooseSource(source: GiftSource): void {
    if (this.isLocked || source === this.source) return;
    this.chosenSource = source;
    this.categoryId = undefined;
    this.choose(undefined);
  }

  chooseCategory(categoryId: string | undefined): void {
    if (this.isLocked || categoryId === this.categoryId) return;
    this.categoryId = categoryId;
    this.choose(undefined);
  }

  chooseGift(gift: LiveGift): void {
    if (!this.isLocked && gift.id !== this.chosen?.id) this.choose(gift);
  }

  chooseQuantity(quantity: number): void {
    if (this.isLocked || !(quantity >= 1 && quantity <= this.quantityLimit)) return;
    this.chosenQuantity = quantity;
    this.clearErrors();
    this.notify();
  }

  /** Resolves with true when the gift has arrived. Later calls send nothing, so a double tap doesn't pay twice. */
  async send(): Promise<boolean> {
    if (!this.canSend) return false;
    this.isRetry = this.isPending;
    this.error = undefined;
    this.wasRefused = !this.isPending && this.refusal !== undefined;
    if (!this.wasRefused) {
      this.sending = true;
      this.notify();
      this.error = await this.deliver();
      this.sending = false;
      this.sent = this.error === undefined;
    }
    this.notify();
    return this.sent;
  }

  /** Retries the unconfirmed gift. Does nothing if it has been settled meanwhile. */
  async confirm(): Promise<boolean> {
    return this.isPending && this.send();
  }

  async loadInventory(): Promise<void> {
    const isCurrent = this.inventoryLoads.begin();
    this.inventoryState = 'loading';
    this.notify();
    const response = await this.api.request('GET', '/wallet/inventory').catch(() => undefined);
    if (!isCurrent()) return;
    if (response) this.inventory = giftInventory(response);
    this.inventoryState = response ? 'ready' : 'failed';
    this.notify();
  }

  dispose(): void {
    this.clearListeners();
  }

  /** Subclasses call this whenever their catalog, balance or pending gift changes. */
  protected follow(): void {
    const isSettled = this.wasPending && !this.isPending && !this.sending;
    this.wasPending = this.isPending;
    // The pending gift was confirmed by a socket or another tab. Deselect it, or the user may think that it wasn't sent
    // and pay again.
    if (isSettled) this.choose(undefined);
    else this.notify();
    if (isSettled && this.hasArrived) this.onArrived?.();
  }

  /** Whether a gift that was settled this way has really arrived. */
  protected get hasArrived(): boolean {
    return false;
  }

  protected canBeGiven({ enabled }: GiftInventoryItem): boolean {
    return enabled;
  }

  private get ownsEnough(): boolean {
    return this.inventoryState === 'ready' && this.ownedQuantity(this.gift!.id) >= this.quantity;
  }

  private get refusal(): string | undefined {
    if (this.quantity > this.quantityLimit) return tr('Informe uma quantidade válida de presentes.');
    return this.isTooExpensive ? tr('Seu saldo não é suficiente para esta quantidade.') : undefined;
  }

  private choose(gift: LiveGift | undefined): void {
    this.chosen = gift;
    this.chosenQuantity = 1;
    this.clearErrors();
    this.notify();
  }

  private clearErrors(): void {
    this.error = undefined;
    this.wasRefused = false;
  }
}
