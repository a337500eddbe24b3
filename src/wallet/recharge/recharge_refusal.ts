import type { ApiFailure } from '../../data/api_failure.ts';
import type { RechargeAttempt } from './pending_recharge.ts';

/** With these codes, the back-end has checked the order and created none. */
const orderRefusals = [
  'USER_ACCOUNT_REQUIRED',
  'AUTH_REQUIRED',
  'CSRF_REJECTED',
  'PROFILE_REQUIRED',
  'INVALID_INPUT',
  'INVALID_MARKET',
  'RECHARGE_DISABLED',
  'PACKAGE_UNAVAILABLE',
  'RECHARGE_OFFER_CHANGED',
  'BALANCE_LIMIT',
  'SIMULATION_LIMIT',
  'PAYMENT_UNAVAILABLE',
  'PAYMENT_ORDER_LIMIT',
  'INVALID_GATEWAY',
  'NATIVE_STORE_REQUIRED',
];

/**
 * Retrying the same order never gets past these, or only once its payment method is switched on again. If the attempt
 * stayed on the device, it would block all other packages.
 */
const lastingRefusals = [
  'INVALID_INPUT',
  'INVALID_MARKET',
  'PACKAGE_UNAVAILABLE',
  'RECHARGE_OFFER_CHANGED',
  'PAYMENT_UNAVAILABLE',
  'INVALID_GATEWAY',
];

/** Whether a refusal proves that no order exists or will exist. After any other error there may be one. */
export function createsNoOrder({ status, code }: ApiFailure, { body }: RechargeAttempt, fresh: boolean): boolean {
  const isRefusal = status >= 400 && status < 500;
  if (fresh) return (isRefusal && orderRefusals.includes(code)) || (status === 503 && code === 'RECHARGE_DISABLED');
  const isOldStoreOrder = body.channel !== 'web' && (body.gateway ?? undefined) === undefined;
  if (isOldStoreOrder && status === 403 && code === 'NATIVE_STORE_REQUIRED') return true;
  return isRefusal && lastingRefusals.includes(code);
}
