import { readDate } from '../../data/instant.ts';
import { jsonMap, jsonText } from '../../data/json.ts';
import { RechargePackage } from './recharge_package.ts';

/** A recharge order as the back-end returns it. */
export interface RechargeOrder {
  readonly id: string;
  /** "pending", "credited", "declined", "expired", or an intermediate status of the back-end. */
  readonly status: string;
  /** The status is final. */
  readonly isSettled: boolean;
  /** Paid through a gateway or its sandbox, not simulated. */
  readonly isExternal: boolean;
  /** The payment page, while the payment is pending. */
  readonly checkoutUrl: string | undefined;
  readonly reviewReason: string | undefined;
  readonly createdAt: Date | undefined;
  /** The ordered package with its price. */
  readonly offer: RechargePackage;
}

export function readRechargeOrder(value: unknown): RechargeOrder {
  const json = jsonMap(value);
  const status = jsonText(json.status) ?? '';
  const reason = jsonText(json.reviewReason);
  return {
    id: jsonText(json.id) ?? '',
    status,
    isSettled: ['credited', 'declined', 'expired'].includes(status),
    isExternal: isExternalGateway(json.gateway),
    checkoutUrl: status === 'pending' ? jsonText(json.checkoutUrl) : undefined,
    reviewReason: reason?.trim() ? reason : undefined,
    createdAt: readDate(json.createdAt),
    offer: new RechargePackage(json),
  };
}

export function isExternalGateway(gateway: unknown): boolean {
  return gateway !== undefined && gateway !== null && gateway !== 'simulated';
}
