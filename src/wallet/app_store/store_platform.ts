/** A purchase as the device's store reports it, when it is new or when it is restored. */
export interface StorePurchase {
  /** "restored": paid earlier, but not consumed yet. */
  status: 'pending' | 'purchased' | 'restored' | 'error' | 'cancelled';
  /** The store's proof of payment; empty if there is none. */
  token: string;
  /** The tag that `buy` attached to the purchase. Some stores don't return it. */
  accountId?: string;
}

export interface StoreProduct {
  id: string;
  /** Formatted by the store. */
  price: string;
}

export interface StoreEvents {
  purchases(purchases: StorePurchase[]): void;
  /** The store itself has failed, not a single purchase. */
  failed(): void;
}

/**
 * The device's store. It takes the money and keeps every purchase until the back-end consumes it; the app never
 * acknowledges a purchase to the store itself.
 */
export interface StorePlatform {
  listen(events: StoreEvents): () => void;
  isAvailable(): Promise<boolean>;
  /** Asks the store to report all purchases that aren't consumed yet. They arrive as events. */
  restorePurchases(): Promise<void>;
  /** Returns those products that the store sells. */
  products(ids: string[]): Promise<StoreProduct[]>;
  /** Opens the store's payment page and returns whether it opened. The outcome arrives as an event. */
  buy(productId: string, accountId: string): Promise<boolean>;
}
