import type { OrvikApi } from '../../data/api.ts';
import { jsonList, jsonMap } from '../../data/json.ts';
import type { RechargeAttempt } from './pending_recharge.ts';
import { RechargeOrder } from './recharge_order.ts';

/** The order of an attempt; nothing where the back-end has none. */
export async function findOrder(api: OrvikApi, { requestKey }: RechargeAttempt): Promise<RechargeOrder | undefined> {
  const { orders } = await api.request('GET', `/wallet/recharges?requestKey=${requestKey}`);
  const [order] = jsonList(orders);
  return order === undefined ? undefined : new RechargeOrder(jsonMap(order));
}

/** The back-end may not have heard yet that somebody has paid. */
export async function askGateway(api: OrvikApi, order: RechargeOrder): Promise<RechargeOrder> {
  try {
    const path = `/web-payments/${encodeURIComponent(order.id)}/check`;
    return new RechargeOrder(jsonMap((await api.request('POST', path, { body: {} })).order));
  } catch (error) {
    // Diamonds that are there need no gateway to say so.
    if (order.status === 'credited') return order;
    throw error;
  }
}
