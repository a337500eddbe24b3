import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure, failureOf } from '../../data/api_failure.ts';
import { type JsonMap, requiredMap } from '../../data/json.ts';
import { retryOnce } from '../../data/retry.ts';
import { storageFailure } from '../../data/storage_failure.ts';
import { randomUuid } from '../../data/uuid.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { PendingPlan, type PlanOrder } from './pending_plan.ts';
import type { SvipPlanOffer } from './plan_offer.ts';

interface Buyer {
  userId: string;
  /** Whether the page is still open, in the same session. */
  isCurrent: () => boolean;
  /** Whether the page is visible and shows the outcome. */
  isThere: () => boolean;
  /** Called when an order has succeeded or failed, even if the page was closed. */
  onOutcome?: (failure?: ApiFailure) => void;
}

/** With these codes, nothing was or will be bought. After any other error the order may have taken effect. */
const finalCodes = [
  'SVIP_PLAN_INVALID',
  'SVIP_PLAN_ACCOUNT_REQUIRED',
  'SVIP_PLAN_UNAVAILABLE',
  'SVIP_PLAN_CHANGED',
  'SVIP_PLAN_ACTIVE',
  'WALLET_FROZEN',
  'INSUFFICIENT_BALANCE',
];

const isRefusal = (error: unknown): boolean =>
  error instanceof ApiFailure && [400, 403, 409].includes(error.status) && finalCodes.includes(error.code);

export const unconfirmed = 'Não foi possível confirmar a compra. Tente novamente.';

/**
 * Buys a plan with diamonds. A confirmed order is stored on the device before it is sent, and retried with the same
 * idempotency key until the back-end has settled it. So it is paid only once, even after a crash or a lost response.
 */
export class SvipPlanPurchase extends Notifier {
  /** The unsettled order. Until it is settled, nothing else can be bought. */
  pending: PlanOrder | undefined;
  /** The response to the last successful order. */
  result: JsonMap | undefined;
  error: ApiFailure | undefined;
  loading = false;
  /** The device was checked for an unsettled order. Nothing can be bought before. */
  ready = false;
  busy = false;

  private readonly kept: PendingPlan;
  private disposed = false;

  constructor(
    private readonly api: OrvikApi,
    private readonly buyer: Buyer,
  ) {
    super();
    this.kept = new PendingPlan(api.base, buyer.userId);
  }

  /** Restores an unsettled order from the device. Never rejects. Can be called again after a failure. */
  async initialize(): Promise<void> {
    if (!this.isUsable || this.loading || this.ready) return;
    this.loading = true;
    this.notify();
    try {
      const order = await this.kept.read();
      if (this.isUsable) {
        this.pending = order;
        this.ready = true;
        this.error = undefined;
      }
    } catch (error) {
      if (this.isUsable) this.error = failureOf(error, unconfirmed);
    }
    this.loading = false;
    this.notify();
  }

  /** Checks whether another tab has settled the open order. Never rejects. */
  async recall(): Promise<void> {
    const { pending } = this;
    if (!pending || this.busy) return;
    const kept = await this.kept.read().catch(() => pending);
    if (kept || this.busy || this.pending !== pending) return;
    this.pending = undefined;
    this.error = undefined;
    this.notify();
  }

  /** Orders a plan that the user has confirmed. Returns whether it was bought. */
  async purchase(offer: SvipPlanOffer): Promise<boolean> {
    if (!this.isUsable || !offer.enabled || !this.ready || this.busy || this.pending) return false;
    this.result = undefined;
    this.pending = {
      planId: offer.id,
      revision: offer.revision,
      expectedPriceDiamonds: offer.price,
      requestKey: randomUuid(),
    };
    return this.send({ fresh: true });
  }

  /** Sends the open order again, with the same key. Returns whether the plan was bought. */
  retry(): Promise<boolean> {
    return this.send({ fresh: false });
  }

  /** An unsettled order stays on the device and is restored next time. */
  dispose(): void {
    this.disposed = true;
    this.clearListeners();
  }

  private get isUsable(): boolean {
    return !this.disposed && this.buyer.isCurrent();
  }

  private async send({ fresh }: { fresh: boolean }): Promise<boolean> {
    const { pending } = this;
    if (!this.isUsable || this.busy || !this.ready || !pending) return false;
    this.busy = true;
    this.error = undefined;
    this.notify();
    try {
      const kept = await this.keep(pending, fresh);
      if (!this.isUsable) {
        // Nothing was sent, so there is nothing to restore later.
        if (fresh && kept === pending) await this.kept.delete(pending);
        return false;
      }
      // Another tab has stored its own order first, or has settled this one.
      this.pending = kept;
      if (kept !== pending) return false;

      const request = () => this.api.request('POST', '/svip/plan-purchases', { body: { ...pending } });
      const response = await retryOnce(this.api, request, this.buyer.isThere);
      for (const part of ['purchase', 'svip', 'wallet']) requiredMap(response[part], part);
      await this.settle(pending);
      if (this.isUsable) this.result = response;
      this.buyer.onOutcome?.();
      return this.isUsable;
    } catch (error) {
      // Deletes the order even if the page was left: otherwise the refused order would be sent again next time, and
      // might then succeed.
      if (isRefusal(error)) await this.settle(pending);
      const failure = failureOf(error, unconfirmed);
      if (this.isUsable) this.error = failure;
      this.buyer.onOutcome?.(failure);
      return false;
    } finally {
      this.busy = false;
      this.notify();
    }
  }

  /** Returns the order that is stored now. It may be another tab's, or none. */
  private async keep(order: PlanOrder, fresh: boolean): Promise<PlanOrder | undefined> {
    try {
      return await this.kept.store(order);
    } catch {
      // The order was stored before it was first sent, so a retry can't buy twice.
      if (!fresh) return order;
      await this.settle(order);
      throw storageFailure();
    }
  }

  private async settle(order: PlanOrder): Promise<void> {
    await this.kept.delete(order);
    if (this.pending === order) this.pending = undefined;
  }
}
