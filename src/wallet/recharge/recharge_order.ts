import { readDate } from '../../data/instant.ts';
import { type JsonMap, jsonText } from '../../data/json.ts';
import { RechargePackage } from './recharge_package.ts';

/** An order of diamonds, as the back-end tells of it. */
export class RechargeOrder {
  readonly id: string;
  /** "pending", "credited", "declined", "expired", or what the back-end calls a step on the way. */
  readonly status: string;
  /** Somebody takes real money, or a gateway's test shop plays that. */
  readonly isExternal: boolean;
  /** Where one pays, while that is awaited. */
  readonly checkoutUrl: string | undefined;
  readonly reviewReason: string | undefined;
  readonly createdAt: Date | undefined;
  /** What was ordered, at its price. */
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

  /** Nothing more will happen to it. */
  get isSettled(): boolean {
    return ['credited', 'declined', 'expired'].includes(this.status);
  }
}

export function isExternalGateway(gateway: unknown): boolean {
  return gateway !== undefined && gateway !== null && gateway !== 'simulated';
}
