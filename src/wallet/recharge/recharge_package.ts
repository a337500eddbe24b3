import { isJsonMap, type JsonMap, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { rechargePriceLabel } from '../../widgets/money.ts';

/**
 * Identifies a payment method. Methods of real gateways include the gateway's name, because two gateways may both take
 * cards.
 */
export function paymentKeyOf(gateway: string, method: string): string {
  return gateway === 'simulated' ? method : `${gateway}:${method}`;
}

/** Splits a payment key into the gateway and its name for the method. */
export function gatewayOf(paymentKey: string | undefined): { gateway: string; method: string | undefined } {
  if (!paymentKey?.includes(':')) return { gateway: 'simulated', method: paymentKey };
  return {
    gateway: paymentKey.slice(0, paymentKey.indexOf(':')),
    method: paymentKey.slice(paymentKey.lastIndexOf(':') + 1),
  };
}

/**
 * One package of diamonds. It keeps the back-end's original record, including fields that this version doesn't know, so
 * that it can be stored, restored and compared.
 */
export class RechargePackage {
  readonly id: string;
  readonly revision: number;
  /** Diamonds as decimal text: without the bonus, the bonus, and the sum. */
  readonly base: string;
  readonly bonus: string;
  readonly total: string;
  /** The price in the smallest unit of its currency. */
  readonly amountMinor: string;
  readonly currency: string;
  readonly exponent: number;
  /** "*" means every country. */
  readonly country: string;
  readonly channel: unknown;
  /** The payment method that the price is for. */
  readonly paymentKey: string | undefined;

  constructor(readonly offer: Readonly<JsonMap>) {
    this.id = jsonText(offer.id) ?? '';
    this.revision = truncated(offer.revision) ?? 0;
    this.base = jsonText(offer.baseDiamonds) ?? '0';
    this.bonus = jsonText(offer.bonusDiamonds) ?? '0';
    this.total = jsonText(offer.totalDiamonds) ?? '0';
    const price = jsonMap(offer.price);
    this.amountMinor = jsonText(price.amountMinor) ?? '';
    this.currency = jsonText(price.currency) ?? '';
    this.exponent = truncated(price.currencyExponent) ?? 2;
    this.country = jsonText(price.country) ?? '';
    this.channel = price.channel ?? undefined;
    this.paymentKey = jsonText(offer._paymentKey);
  }

  get priceLabel(): string {
    return rechargePriceLabel(this.amountMinor, this.currency, this.exponent);
  }

  /** This package with the price for a payment method. Undefined if that method isn't available for it. */
  forPayment(key: string | undefined): RechargePackage | undefined {
    if (!('paymentOptions' in this.offer)) return new RechargePackage({ ...this.offer, _paymentKey: key });
    const option = jsonList(this.offer.paymentOptions)
      .map(jsonMap)
      .find(({ gateway, paymentMethod, price }) => {
        const optionKey = paymentKeyOf(jsonText(gateway) ?? '', jsonText(paymentMethod) ?? '');
        return optionKey === key && isJsonMap(price);
      });
    return option && new RechargePackage({ ...this.offer, ...option, _paymentKey: key });
  }

  /** Whether another offer has the same contents and price. */
  sameQuote(other: RechargePackage): boolean {
    return quoted.every((field) => this[field] === other[field]);
  }
}

const quoted = [
  'id',
  'revision',
  'paymentKey',
  'base',
  'bonus',
  'total',
  'country',
  'currency',
  'amountMinor',
  'exponent',
  'channel',
] as const satisfies ReadonlyArray<keyof RechargePackage>;

function truncated(value: unknown): number | undefined {
  return typeof value === 'number' ? Math.trunc(value) : undefined;
}
