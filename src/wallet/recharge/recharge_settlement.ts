import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure } from '../../data/api_failure.ts';
import { storageFailure } from '../../data/storage_failure.ts';
import { checkPayment, findOrder } from './order_status.ts';
import type { PendingRecharge, RechargeAttempt } from './pending_recharge.ts';
import { type RechargeOrder, readRechargeOrder } from './recharge_order.ts';
import { createsNoOrder } from './recharge_refusal.ts';

const maxOrders = 50;

/** Settles the purchase that a user has confirmed: sends its order, and finds out what became of it. */
export class RechargeSettlement {
  /** The confirmed purchase that isn't settled yet. Until then, nothing else can be bought. */
  attempt: RechargeAttempt | undefined;
  /** The order of the current or else the last attempt. */
  order: RechargeOrder | undefined;
  /** Newest first. */
  orders: readonly RechargeOrder[] = [];

  constructor(
    private readonly api: OrvikApi,
    private readonly pending: PendingRecharge,
    /** Whether the page still exists and the buyer is still signed in. Nothing more is sent after that. */
    private readonly isUsable: () => boolean,
    /** Called when another tab has an unsettled purchase, which this tab must wait for. */
    private readonly onTakenUp: (attempt: RechargeAttempt) => void,
  ) {}

  /**
   * Returns the order with its current status. Undefined if there is none, or if the page is no longer in use.
   */
  async settle(confirmed: RechargeAttempt, submit: boolean, fresh: boolean): Promise<RechargeOrder | undefined> {
    const kept = await this.keep(confirmed, fresh);
    const isOurs = kept === confirmed;
    const isNew = fresh && isOurs;
    if (!this.isUsable()) {
      // Nothing was sent, so there is nothing to restore later.
      if (isNew) await this.close(confirmed);
      return undefined;
    }
    const attempt = kept ?? confirmed;
    // Another tab has stored its own purchase first. This tab waits for that one and sends nothing itself.
    if (!isOurs && kept) {
      this.attempt = kept;
      this.onTakenUp(kept);
    }

    let order = isNew ? undefined : await findOrder(this.api, attempt);
    if (!this.isUsable()) return undefined;
    if (!order && submit && isOurs) order = await this.submitOrder(attempt, isNew);
    if (!this.isUsable()) return undefined;
    if (!order) {
      // Another tab has settled it without an order.
      if (!kept) this.attempt = undefined;
      return undefined;
    }
    this.acceptOrder(order);
    if (attempt.isExternal && !isNew && order.status !== 'declined') {
      order = await checkPayment(this.api, order);
      if (!this.isUsable()) return undefined;
      this.acceptOrder(order);
    }
    if (order.isSettled) await this.close(attempt);
    return order;
  }

  /** Returns the attempt that is stored now. It may be another tab's, or none. */
  private async keep(confirmed: RechargeAttempt, fresh: boolean): Promise<RechargeAttempt | undefined> {
    try {
      return await this.pending.store(confirmed);
    } catch {
      // The attempt was stored before it was first sent, so a retry can't create a second order.
      if (!fresh) return confirmed;
      this.attempt = undefined;
      void this.pending.delete(confirmed);
      throw storageFailure();
    }
  }

  private async submitOrder(attempt: RechargeAttempt, isNew: boolean): Promise<RechargeOrder> {
    try {
      const response = await this.api.request('POST', '/wallet/recharges', { body: { ...attempt.body } });
      return readRechargeOrder(response.order);
    } catch (error) {
      if (error instanceof ApiFailure && createsNoOrder(error, attempt, isNew)) await this.close(attempt);
      throw error;
    }
  }

  private acceptOrder(order: RechargeOrder): void {
    this.order = order;
    this.orders = [order, ...this.orders.filter(({ id }) => id !== order.id)].slice(0, maxOrders);
  }

  private async close(attempt: RechargeAttempt): Promise<void> {
    this.attempt = undefined;
    await this.pending.delete(attempt);
  }
}
