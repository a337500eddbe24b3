import { secureStore } from '../device/secure_store.ts';
import { withTabLock } from '../device/tab_lock.ts';

interface Keyed {
  readonly requestKey: string;
}

/** How an order is serialized. */
interface OrderForm<Order> {
  /** Returns undefined for a record without an order. Throws if the record may hold an order, but can't be parsed. */
  read(text: string): Order | undefined;
  write(order: Order): string;
}

/** The one unsettled order of a user. It is stored on the device, for all tabs, until it is settled. */
export class PendingOrder<Order extends Keyed> {
  /** The idempotency key of the order that was last read from or written to the device. */
  private seen: string | undefined;
  /**
   * The idempotency key of the order that was settled last. It may still be stored if the device failed to delete it.
   */
  private settled: string | undefined;

  constructor(
    private readonly key: string,
    private readonly form: OrderForm<Order>,
  ) {}

  async read(): Promise<Order | undefined> {
    const text = await secureStore.read(this.key);
    if (text === undefined) return undefined;
    const order = this.form.read(text);
    if (order) this.seen = order.requestKey;
    else await secureStore.delete(this.key);
    return order;
  }

  /**
   * Stores the order before it is sent. Returns the order that is stored now: another tab may have stored a different
   * one. Returns undefined if another tab has settled this order.
   */
  store(order: Order): Promise<Order | undefined> {
    return withTabLock(this.key, async () => {
      const wasSeen = this.seen === order.requestKey;
      const kept = await this.read();
      if (kept?.requestKey === order.requestKey) return order;
      if (kept && kept.requestKey !== this.settled) return kept;
      if (wasSeen) return undefined;
      await secureStore.write(this.key, this.form.write(order));
      this.seen = order.requestKey;
      return order;
    });
  }

  /** Deletes a settled order. If that fails, its status is requested once more at the next start. */
  async delete({ requestKey }: Order): Promise<void> {
    this.settled = requestKey;
    await withTabLock(this.key, async () => {
      const kept = await this.read();
      if (kept?.requestKey === requestKey) await secureStore.delete(this.key);
    }).catch(() => {});
  }
}
