import { readDate } from '../../data/instant.ts';
import { type JsonMap, jsonText } from '../../data/json.ts';
import { RechargePackage } from './recharge_package.ts';

/** A recharge order as the back-end returns it. */
export class RechargeOrder {
  readonly id: string;
  /** "pending", "credited", "declined", "expired", or an intermediate status of the back-end. */
  readonly status: string;
  /** Paid through a gateway or its sandbox, not simulated. */
  readonly isExternal: boolean;
  /** The payment page, while the payment is pending. */
  readonly checkoutUrl: string | undefined;
  readonly reviewReason: string | undefined;
  readonly createdAt: Date | undefined;
  /** The ordered package with its price. */
  readonly offer: RechargePackage;

  constructor(json: JsonMap) {
    this.id = jsonText(json.id) ?? '';
    this.status = jsonText(json.status) ?? '';
    this.isExternal = isExternalGateway(json.gateway);
    this.checkoutUrl = this.status === 'pending' ? jsonText(json.checkoutUrl) : undefined;
    const reason = jsonText(json.reviewReason);
    this.reviewReason = reason?.trim() ? reason : undefined;
    this.createdAt = readDate(json.createdAt);
    this.offer = new RechargePackage(json);
  }

  /** The status is final. */
  get isSettled(): boolean {
    return ['credited', 'declined', 'expired'].includes(this.status);
  }
}

export function isExternalGateway(gateway: unknown): boolean {
  return gateway !== undefined && gateway !== null && gateway !== 'simulated';
}
