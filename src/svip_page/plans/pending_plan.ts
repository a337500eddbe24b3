import { isJsonMap, type JsonMap } from '../../data/json.ts';
import { PendingOrder } from '../../wallet/pending_order.ts';
import { planIds } from './plan_offer.ts';

/** The exact body of an order. Retries send it unchanged. */
export interface PlanOrder {
  readonly planId: string;
  readonly revision: number;
  readonly expectedPriceDiamonds: string;
  readonly requestKey: string;
}

const maxRecordLength = 4096;
const orderKey = /^[a-f0-9]{8}-[a-f0-9]{4}-4[a-f0-9]{3}-[89ab][a-f0-9]{3}-[a-f0-9]{12}$/;

/** The one unsettled plan order of a user. */
export class PendingPlan extends PendingOrder<PlanOrder> {
  constructor(apiBase: string, userId: string) {
    super(`orvik.svip.plan.pending.v1.${encodeURIComponent(apiBase)}.${userId}`, { read, write: JSON.stringify });
  }
}

/** Throws for an unreadable record: it may have been paid, so nothing else may be bought. */
function read(text: string): PlanOrder {
  if (text.length > maxRecordLength) throw new RangeError('pending limit');
  const order: unknown = JSON.parse(text);
  if (!isJsonMap(order) || !isOrder(order)) throw new TypeError('pending shape');
  return order;
}

function isOrder(order: JsonMap): order is JsonMap & PlanOrder {
  const { planId, revision, expectedPriceDiamonds, requestKey, ...more } = order;
  return (
    planIds.includes(String(planId)) &&
    Number.isInteger(revision) &&
    Number(revision) >= 0 &&
    /^\d+$/.test(String(expectedPriceDiamonds)) &&
    orderKey.test(String(requestKey)) &&
    Object.keys(more).length === 0
  );
}
