import { withTabLock } from '../device/tab_lock.ts';
import { readRechargeAttempt, writeRechargeAttempt } from './stored_recharge_attempt.ts';

interface Keyed {
  readonly requestKey: string;
}

/** How an order is written down. */
export interface OrderForm<Order> {
  /** None for a record that stands for no order; fails when there may be one that can't be understood. */
  read(text: string): Order | undefined;
  write(order: Order): string;
}

/** The one order that a person has under way, as the device keeps it for all its tabs until it is settled. */
export class PendingOrder<Order extends Keyed> {
  /** The request key of the order that was seen there. */
  private seen: string | undefined;
  /** The request key of the order that was settled last. The device may not have been able to forget it. */
  private settled: string | undefined;

  constructor(
    private readonly key: string,
    private readonly form: OrderForm<Order>,
  ) {}

  async read(): Promise<Order | undefined> {
    const text = await readRechargeAttempt(this.key);
    if (text === undefined) return undefined;
    const order = this.form.read(text);
    if (order) this.seen = order.requestKey;
    else await writeRechargeAttempt(this.key, undefined);
    return order;
  }

  /**
   * Makes sure that the order is kept before anything is sent for it. Gives the one that is kept now: another tab may
   * have begun its own, or may have settled this one, and then there is none.
   */
  keep(order: Order): Promise<Order | undefined> {
    return withTabLock(this.key, async () => {
      const wasSeen = this.seen === order.requestKey;
      const kept = await this.read();
      if (kept?.requestKey === order.requestKey) return order;
      if (kept && kept.requestKey !== this.settled) return kept;
      if (wasSeen) return undefined;
      await writeRechargeAttempt(this.key, this.form.write(order));
      this.seen = order.requestKey;
      return order;
    });
  }

  /** It is settled. What can't be forgotten is asked about once more at the next start. */
  async forget({ requestKey }: Order): Promise<void> {
    this.settled = requestKey;
    await withTabLock(this.key, async () => {
      const kept = await this.read();
      if (kept?.requestKey === requestKey) await writeRechargeAttempt(this.key, undefined);
    }).catch(() => {});
  }
}
