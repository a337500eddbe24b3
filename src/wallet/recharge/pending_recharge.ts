import { type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import { PendingOrder } from '../pending_order.ts';
import { isExternalGateway } from './recharge_order.ts';
import { paymentKeyOf, RechargePackage } from './recharge_package.ts';

/** A package that somebody has confirmed. It is ordered under one key, however often that has to be said. */
export class RechargeAttempt {
  constructor(
    /** What is sent, to the letter. */
    readonly body: Readonly<JsonMap>,
    readonly offer: RechargePackage,
  ) {}

  get requestKey(): string {
    return String(this.body.requestKey);
  }

  get isExternal(): boolean {
    return isExternalGateway(this.body.gateway);
  }

  get paymentKey(): string | undefined {
    const method = jsonText(this.body.paymentMethod);
    return this.isExternal ? paymentKeyOf(String(this.body.gateway), method ?? '') : method;
  }

  toJson(): JsonMap {
    return { body: this.body, offer: this.offer.offer };
  }
}

/** There is a purchase on the device that can't be understood: it may have been paid for. */
export class UnreadableRecharge extends Error {
  override name = 'UnreadableRecharge';
}

/** What there is to say while nothing is known of its order. Source text. */
export const waiting = 'Há uma recarga aguardando confirmação. Verifique o resultado antes de escolher outro pacote.';

const longestRecord = 32_768;

/** The one purchase that a person has under way. */
export class PendingRecharge extends PendingOrder<RechargeAttempt> {
  constructor(apiBase: string, userId: string) {
    super(`orvik.recharge.pending.v1.${encodeURIComponent(apiBase)}.${userId}`, { read, write });
  }
}

const write = (attempt: RechargeAttempt) => JSON.stringify(attempt.toJson());

function read(text: string): RechargeAttempt | undefined {
  if (text.length > longestRecord) throw new UnreadableRecharge('It is too long');
  const record = readRecord(text);
  const body = jsonMap(record.body);
  if (isOrderBody(body)) return new RechargeAttempt(body, new RechargePackage(jsonMap(record.offer)));
  if (jsonText(body.requestKey) !== undefined) throw new UnreadableRecharge('It has a key, but no order');
  return undefined;
}

function readRecord(text: string): JsonMap {
  try {
    return jsonMap(JSON.parse(text));
  } catch {
    return {};
  }
}

function isOrderBody(body: JsonMap): boolean {
  return (
    /^[a-f0-9-]{36}$/.test(jsonText(body.requestKey) ?? '') &&
    typeof body.packageId === 'string' &&
    Number.isInteger(body.revision) &&
    ['android', 'ios', 'web'].includes(jsonText(body.channel) ?? '') &&
    /^[A-Z]{2}$/.test(jsonText(body.country) ?? '') &&
    /^[A-Z]{3}$/.test(jsonText(body.currency) ?? '')
  );
}
