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
  /** Whether the page still shows this person in the same session. */
  isCurrent: () => boolean;
  /** Whether they see what becomes of an order. */
  isThere: () => boolean;
  /** An order has had its answer or has failed, be the page still there or not. */
  onOutcome?: (failure?: ApiFailure) => void;
}

/** These say that nothing was bought, nor will be. Everything else may have taken effect. */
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
 * Buys one plan with diamonds. What somebody has agreed to is kept on the device before it is sent, and sent again under
 * its own key until the service has settled it: whatever breaks meanwhile, it is paid once.
 */
export class SvipPlanPurchase extends Notifier {
  /** What was ordered and isn't settled yet. Until then nothing else can be bought. */
  pending: PlanOrder | undefined;
  /** The last answer to an accepted order. */
  result: JsonMap | undefined;
  error: ApiFailure | undefined;
  loading = false;
  /** It is known what an earlier run has left. Nothing can be bought before. */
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

  /** Begins with what an earlier run left unsettled. Never fails; called again after a failure, it tries again. */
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

  /** Another tab may have settled the open order. Never fails. */
  async recall(): Promise<void> {
    const { pending } = this;
    if (!pending || this.busy) return;
    const kept = await this.kept.read().catch(() => pending);
    if (kept || this.busy || this.pending !== pending) return;
    this.pending = undefined;
    this.error = undefined;
    this.notify();
  }

  /** Orders a plan that somebody has agreed to, if it is still among the present offers; tells whether it is theirs. */
  async purchase(offer: SvipPlanOffer, offers: readonly SvipPlanOffer[], allowed: boolean): Promise<boolean> {
    if (!this.isUsable || !allowed || !this.ready || this.busy || this.pending) return false;
    if (!offer.valid || !offer.enabled || !offers.some((now) => now.valid && now.sameQuote(offer))) return false;
    this.result = undefined;
    this.pending = {
      planId: offer.id,
      revision: offer.revision,
      expectedPriceDiamonds: offer.price,
      requestKey: randomUuid(),
    };
    return this.send({ fresh: true });
  }

  /** Asks once more about the open order; tells whether the plan is theirs. */
  retry(): Promise<boolean> {
    return this.send({ fresh: false });
  }

  /** An order that isn't settled stays on the device, for the next time. */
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
        // Nothing was sent: there is nothing to ask about later.
        if (fresh && kept === pending) await this.kept.forget(pending);
        return false;
      }
      // Another tab was first with an order of its own, or has settled this one.
      this.pending = kept;
      if (kept !== pending) return false;

      const request = () => this.api.request('POST', '/svip/plan-purchases', { body: { ...pending } });
      const answer = await retryOnce(this.api, request, this.buyer.isThere);
      for (const part of ['purchase', 'svip', 'wallet']) requiredMap(answer[part], part);
      await this.settle(pending);
      if (this.isUsable) this.result = answer;
      this.buyer.onOutcome?.();
      return this.isUsable;
    } catch (error) {
      // Also for whoever has left the page: asked about later, a refused order would be bought after all.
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

  /** Gives what the device keeps now: another tab's order may be there, or none. */
  private async keep(order: PlanOrder, fresh: boolean): Promise<PlanOrder | undefined> {
    try {
      return await this.kept.keep(order);
    } catch {
      // It was kept once, before it was sent: asked about again, it stays one order.
      if (!fresh) return order;
      await this.settle(order);
      throw storageFailure();
    }
  }

  private async settle(order: PlanOrder): Promise<void> {
    await this.kept.forget(order);
    if (this.pending === order) this.pending = undefined;
  }
}
