/** What the device's store says of a purchase: of a new one, or again of one that was paid for earlier. */
export interface StorePurchase {
  /** "restored": paid for earlier, and not used up yet. */
  status: 'pending' | 'purchased' | 'restored' | 'error' | 'cancelled';
  /** The store's proof of payment; empty where there is none. */
  token: string;
  /** What the purchase was tagged with. Not every store gives it back. */
  accountId?: string;
}

export interface StoreProduct {
  id: string;
  /** As the store writes it. */
  price: string;
}

export interface StoreEvents {
  purchases(purchases: StorePurchase[]): void;
  /** The store itself has failed. */
  failed(): void;
}

/**
 * The device's store. It takes the money and keeps every purchase until the back-end has used it up: the app itself
 * never confirms one to the store.
 */
export interface StorePlatform {
  listen(events: StoreEvents): () => void;
  isAvailable(): Promise<boolean>;
  /** Has the store tell of all purchases that are not used up yet. They come as events. */
  restorePurchases(): Promise<void>;
  /** Those of the products that the store sells. */
  products(ids: string[]): Promise<StoreProduct[]>;
  /** Opens the store's own purchase page; true once it is open. How it ends comes as an event. */
  buy(productId: string, accountId: string): Promise<boolean>;
}
