import { isJsonMap, type JsonMap, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { rechargePriceLabel } from '../../widgets/money.ts';

/** Names a way to pay. One of a real gateway carries its name: two gateways may both take cards. */
export function paymentKeyOf(gateway: string, method: string): string {
  return gateway === 'simulated' ? method : `${gateway}:${method}`;
}

/** Of a way to pay: the gateway, and what it calls the method. */
export function gatewayOf(paymentKey: string | undefined): { gateway: string; method: string | undefined } {
  if (!paymentKey?.includes(':')) return { gateway: 'simulated', method: paymentKey };
  return {
    gateway: paymentKey.slice(0, paymentKey.indexOf(':')),
    method: paymentKey.slice(paymentKey.lastIndexOf(':') + 1),
  };
}

/**
 * One offer of diamonds. It keeps what the back-end sent, with all that this version doesn't know, so that an offer can
 * be stored, restored and compared.
 */
export class RechargePackage {
  readonly id: string;
  readonly revision: number;
  /** Amounts of diamonds as decimal text: without the bonus, the bonus, and both together. */
  readonly base: string;
  readonly bonus: string;
  readonly total: string;
  /** The price in the smallest unit of its currency. */
  readonly amountMinor: string;
  readonly currency: string;
  readonly exponent: number;
  /** Where it is sold; "*" is everywhere. */
  readonly country: string;
  readonly channel: unknown;
  /** The way to pay that the price is for. */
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

  /** The same offer at the price of one way to pay; none where it can't be paid for like that. */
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

  /** Whether another offer gives the same for the same price. */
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
