import type { OrvikApi } from '../../data/api.ts';
import { jsonList } from '../../data/json.ts';
import type { RechargeAttempt } from './pending_recharge.ts';
import { type RechargeOrder, readRechargeOrder } from './recharge_order.ts';

/** How often an open order is looked up. */
export const pollInterval = 6000;
/** 15 minutes while the app is visible. After that, the user checks the status in the panel. */
export const maxChecks = 150;

/** The order of an attempt; undefined if the back-end has none. */
export async function findOrder(api: OrvikApi, { requestKey }: RechargeAttempt): Promise<RechargeOrder | undefined> {
  const { orders } = await api.request('GET', `/wallet/recharges?requestKey=${requestKey}`);
  const [order] = jsonList(orders);
  return order === undefined ? undefined : readRechargeOrder(order);
}

/** Has the back-end ask the payment gateway, because it may not have been notified of the payment yet. */
export async function checkPayment(api: OrvikApi, order: RechargeOrder): Promise<RechargeOrder> {
  try {
    const path = `/web-payments/${encodeURIComponent(order.id)}/check`;
    return readRechargeOrder((await api.request('POST', path, { body: {} })).order);
  } catch (error) {
    // An error of the gateway doesn't matter if the diamonds are already credited.
    if (order.status === 'credited') return order;
    throw error;
  }
}
