import { createRoot } from 'react-dom/client';
import { OrvikConfig } from '../../config.ts';
import { isJsonMap, jsonList, jsonText } from '../../data/json.ts';
import { randomUuid } from '../../data/uuid.ts';
import { rechargePriceLabel } from '../../widgets/money.ts';
import { type PaymentOutcome, SimulatedPayment } from './simulated_payment.tsx';
import type { StoreEvents, StorePlatform, StoreProduct, StorePurchase } from './store_platform.ts';

interface OwnedPurchase {
  token: string;
  accountId: string;
  /** Timestamp; in the future while the payment is pending. */
  paidAt: number;
}

const record = 'orvik-simulated-store';
const pendingTime = 10_000;

/**
 * A store for development and tests: no money is taken, and the local back-end accepts its tokens. Like a real store it
 * belongs to the device, so purchases survive a reload, a sign-out and a change of user.
 */
export class SimulatedStore implements StorePlatform {
  private events: StoreEvents | undefined;

  listen(events: StoreEvents): () => void {
    this.events = events;
    const timers = readOwned()
      .filter(({ paidAt }) => paidAt > Date.now())
      .map((purchase) => this.announceWhenPaid(purchase));
    return () => {
      this.events = undefined;
      for (const timer of timers) clearTimeout(timer);
    };
  }

  async isAvailable(): Promise<boolean> {
    return true;
  }

  async restorePurchases(): Promise<void> {
    const usedUp = await askForUsedUp(readOwned().map(({ token }) => token));
    const owned = readOwned().filter(({ token }) => !usedUp.includes(token));
    writeOwned(owned);
    this.emit(...owned.filter(({ paidAt }) => paidAt <= Date.now()).map((purchase) => report('restored', purchase)));
  }

  async products(ids: string[]): Promise<StoreProduct[]> {
    return ids.flatMap((id) => {
      const diamonds = /^orvik_diamonds_(\d+)$/.exec(id)?.[1];
      return diamonds === undefined ? [] : [{ id, price: priceOf(Number(diamonds)) }];
    });
  }

  async buy(productId: string, accountId: string): Promise<boolean> {
    const [product] = await this.products([productId]);
    if (!product) return false;
    void askForPayment(product).then((outcome) => this.end(outcome, productId, accountId));
    return true;
  }

  private end(outcome: PaymentOutcome, productId: string, accountId: string): void {
    if (outcome === 'cancelled' || outcome === 'error') {
      this.emit({ status: outcome, token: '' });
      return;
    }
    const purchase: OwnedPurchase = {
      token: ['simulated-store', 'v1', 'paid', productId, accountId, randomUuid()].join(':'),
      accountId,
      paidAt: Date.now() + (outcome === 'pending' ? pendingTime : 0),
    };
    try {
      writeOwned([...readOwned(), purchase]);
    } catch {
      // A store takes no money for a purchase that it can't save.
      this.emit({ status: 'error', token: '' });
      return;
    }
    this.emit(report(outcome, purchase));
    if (outcome === 'pending') this.announceWhenPaid(purchase);
  }

  private announceWhenPaid(purchase: OwnedPurchase): ReturnType<typeof setTimeout> {
    return setTimeout(() => this.emit(report('purchased', purchase)), purchase.paidAt - Date.now());
  }

  private emit(...purchases: StorePurchase[]): void {
    if (purchases.length > 0) this.events?.purchases(purchases);
  }
}

function report(status: StorePurchase['status'], { token, accountId }: OwnedPurchase): StorePurchase {
  return { status, token, accountId };
}

function priceOf(diamonds: number): string {
  return rechargePriceLabel(Math.ceil(diamonds / 13) * 100 - 10, 'BRL', 2);
}

function readOwned(): OwnedPurchase[] {
  return JSON.parse(localStorage.getItem(record) ?? '[]');
}

function writeOwned(owned: OwnedPurchase[]): void {
  localStorage.setItem(record, JSON.stringify(owned));
}

/** A real store is told by the back-end which purchases are consumed. This one has to ask. */
async function askForUsedUp(tokens: string[]): Promise<unknown[]> {
  if (tokens.length === 0) return [];
  try {
    const response = await fetch(`${OrvikConfig.apiBase}/dev/store/consumed`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ tokens }),
    });
    const json: unknown = await response.json();
    return isJsonMap(json) ? jsonList(json.consumed).map(jsonText) : [];
  } catch {
    // The purchases are then reported again; the back-end doesn't credit them twice.
    return [];
  }
}

/** Rendered in a root of its own, because a real store's page isn't part of the app either. */
function askForPayment(product: StoreProduct): Promise<PaymentOutcome> {
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  return new Promise((resolve) => {
    root.render(
      <SimulatedPayment
        product={product}
        onEnd={(outcome) => {
          root.unmount();
          place.remove();
          resolve(outcome);
        }}
      />,
    );
  });
}
