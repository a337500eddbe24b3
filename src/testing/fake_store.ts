import type { StoreEvents, StorePlatform, StorePurchase } from '../wallet/app_store/store_platform.ts';

/** The store of a device: what was paid there stays, whoever is signed in and however often the app starts. */
export class FakeStore implements StorePlatform {
  available = true;
  /** Paid for and not used up. */
  readonly owned: StorePurchase[] = [];
  /** The purchase pages that were opened. */
  readonly opened: Array<{ productId: string; accountId: string }> = [];
  /** What the store knows, and what it asks for it. */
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

  /** Somebody pays on the page that was opened last. */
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
