import type { StoreEvents, StorePlatform, StorePurchase } from '../wallet/app_store/store_platform.ts';

/** A fake of the phone's app store. Its purchases survive a sign-out and a restart of the app. */
export class FakeStore implements StorePlatform {
  available = true;
  /** Purchases that are paid but not consumed. */
  readonly owned: StorePurchase[] = [];
  /** The payment dialogs that were opened. */
  readonly opened: Array<{ productId: string; accountId: string }> = [];
  /** The products of the store with their prices. */
  prices: Record<string, string> = { small: 'R$ 4,90', large: 'R$ 19,90' };
  private readonly listeners = new Set<StoreEvents>();

  listen(events: StoreEvents): () => void {
    this.listeners.add(events);
    return () => this.listeners.delete(events);
  }

  async isAvailable(): Promise<boolean> {
    return this.available;
  }

  async restorePurchases(): Promise<void> {
    this.say(...this.owned.map((purchase) => ({ ...purchase, status: 'restored' as const })));
  }

  async products(ids: string[]) {
    return ids.filter((id) => Object.hasOwn(this.prices, id)).map((id) => ({ id, price: this.prices[id]! }));
  }

  async buy(productId: string, accountId: string): Promise<boolean> {
    this.opened.push({ productId, accountId });
    return true;
  }

  /** The user pays in the payment dialog that was opened last. */
  pay(): StorePurchase {
    const { accountId } = this.opened.at(-1)!;
    const purchase: StorePurchase = { status: 'purchased', token: `paid-for-${accountId}`, accountId };
    this.owned.push(purchase);
    this.say(purchase);
    return purchase;
  }

  say(...purchases: StorePurchase[]): void {
    for (const listener of this.listeners) listener.purchases(purchases);
  }

  fail(): void {
    for (const listener of this.listeners) listener.failed();
  }
}
