import type { OrvikApi } from '../../data/api.ts';
import { tr } from '../../i18n/locale.ts';
import { Latest } from '../../toolkit/latest.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import type { LiveGift, LiveGiftCategory } from '../live_gift.ts';
import { type GiftInventoryItem, giftInventory } from '../owned_gifts.ts';

/** What a gift is paid with: diamonds, or the gifts that one owns. */
export type GiftSource = 'wallet' | 'inventory';

/** A gift on its way. It may have been sent from another tab. */
export interface PendingGift {
  /** None when it is no longer offered. */
  readonly gift: LiveGift | undefined;
  readonly quantity: number;
  readonly source: GiftSource;
}

/** What somebody who has opened the gifts is about to give: which one, how many, and paid with what. */
export abstract class GiftChoice extends Notifier {
  sending = false;
  inventoryState: 'loading' | 'ready' | 'failed' = 'loading';

  /** What went wrong with the last sending. */
  error: string | undefined;

  /** A gift that nobody had confirmed turned out to have arrived. */
  onArrived: (() => void) | undefined;

  protected chosen: LiveGift | undefined;
  protected chosenSource: GiftSource = 'wallet';
  protected chosenQuantity = 1;
  protected sent = false;
  private categoryId: string | undefined;
  private inventory: readonly GiftInventoryItem[] = [];
  private readonly inventoryLoads = new Latest();
  private repeats = false;
  /** Sending was tried although something spoke against it. What it is can be mended, as by a recharge. */
  private wasRefused = false;
  private wasPending = false;

  protected constructor(
    readonly api: OrvikApi,
    private readonly mostAtOnce: number,
  ) {
    super();
  }

  /** What can be bought. */
  abstract get catalog(): readonly LiveGift[];
  abstract get categories(): readonly LiveGiftCategory[];
  abstract get balance(): bigint;
  /** A gift is on its way and nobody knows whether it has arrived: only that one can be sent, once more. */
  abstract get pending(): PendingGift | undefined;
  /** Sends what is chosen, or the pending gift again. Gives what went wrong. */
  protected abstract deliver(): Promise<string | undefined>;

  get isPending(): boolean {
    return this.pending !== undefined;
  }

  /** The pending gift has been waited for in vain. One that is only just leaving needs no words. */
  get isUnconfirmed(): boolean {
    return this.isPending && (!this.sending || this.repeats);
  }

  /** A change now would not be what is on its way. */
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

  /** Those that lead somewhere. */
  get filledCategories(): readonly LiveGiftCategory[] {
    const filled = new Set(this.offered.map(({ categoryId }) => categoryId));
    return this.categories.filter(({ id }) => filled.has(id));
  }

  /** None: gifts of every kind are shown. */
  get category(): LiveGiftCategory | undefined {
    return this.filledCategories.find(({ id }) => id === this.categoryId);
  }

  get shown(): readonly LiveGift[] {
    const { category } = this;
    return category ? this.offered.filter(({ categoryId }) => categoryId === category.id) : this.offered;
  }

  /** The chosen gift as it is offered now: its price may have changed since. */
  get gift(): LiveGift | undefined {
    if (this.pending) return this.pending.gift;
    return this.chosen && this.offered.find(({ id }) => id === this.chosen?.id);
  }

  get quantity(): number {
    return this.pending?.quantity ?? this.chosenQuantity;
  }

  get quantityLimit(): number {
    return this.gift?.quantityLimit(this.mostAtOnce) ?? this.mostAtOnce;
  }

  get cost(): bigint {
    return (this.gift?.diamonds ?? 0n) * BigInt(this.quantity);
  }

  get isTooDear(): boolean {
    return this.source === 'wallet' && !this.isPending && this.cost > this.balance;
  }

  get canSend(): boolean {
    if (this.sending || this.sent || !this.gift) return false;
    return this.isPending || this.source === 'wallet' || this.ownsEnough;
  }

  /** What keeps the person from giving, in words. */
  get trouble(): string | undefined {
    const trouble = this.error ?? (this.wasRefused ? this.refusal : undefined);
    if (trouble !== undefined) return trouble;
    if (this.source !== 'inventory' || this.isLocked || this.sent) return undefined;
    if (this.inventoryState === 'failed') return tr('Não foi possível consultar seus presentes. Tente novamente.');
    const lacksSome = this.inventoryState === 'ready' && this.gift && !this.ownsEnough;
    return lacksSome ? tr('Você não tem essa quantidade em Meus presentes.') : undefined;
  }

  /** What a gift brings besides joy, in words. */
  get notice(): string | undefined {
    return undefined;
  }

  stock(giftId: string): number {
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
    this.forgetTrouble();
    this.notify();
  }

  /** True when the gift has arrived. From then on nothing more is sent: the second half of a double tap must not pay. */
  async send(): Promise<boolean> {
    if (!this.canSend) return false;
    this.repeats = this.isPending;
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

  /** Asks again about the gift that nobody has confirmed. When that has been settled meanwhile, nothing is sent. */
  async confirm(): Promise<boolean> {
    return this.isPending && this.send();
  }

  async loadInventory(): Promise<void> {
    const current = this.inventoryLoads.begin();
    this.inventoryState = 'loading';
    this.notify();
    const answer = await this.api.request('GET', '/wallet/inventory').catch(() => undefined);
    if (!current()) return;
    if (answer) this.inventory = giftInventory(answer);
    this.inventoryState = answer ? 'ready' : 'failed';
    this.notify();
  }

  dispose(): void {
    this.clearListeners();
  }

  /** For every change of what a choice stands on. */
  protected follow(): void {
    const isSettled = this.wasPending && !this.isPending && !this.sending;
    this.wasPending = this.isPending;
    // The answer came by another road. Still chosen, the gift would look as if it hadn't left, and be paid twice.
    if (isSettled) this.choose(undefined);
    else this.notify();
    if (isSettled && this.hasArrived) this.onArrived?.();
  }

  /** Whether the gift that was settled by another road is known to have arrived. */
  protected get hasArrived(): boolean {
    return false;
  }

  protected canBeGiven({ enabled }: GiftInventoryItem): boolean {
    return enabled;
  }

  private get ownsEnough(): boolean {
    return this.inventoryState === 'ready' && this.stock(this.gift!.id) >= this.quantity;
  }

  private get refusal(): string | undefined {
    if (this.quantity > this.quantityLimit) return tr('Informe uma quantidade válida de presentes.');
    return this.isTooDear ? tr('Seu saldo não é suficiente para esta quantidade.') : undefined;
  }

  private choose(gift: LiveGift | undefined): void {
    this.chosen = gift;
    this.chosenQuantity = 1;
    this.forgetTrouble();
    this.notify();
  }

  private forgetTrouble(): void {
    this.error = undefined;
    this.wasRefused = false;
  }
}
