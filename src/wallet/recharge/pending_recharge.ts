import { type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import { PendingOrder } from '../pending_order.ts';
import { isExternalGateway } from './recharge_order.ts';
import { paymentKeyOf, RechargePackage } from './recharge_package.ts';

/** A package whose purchase the user has confirmed. Retries reuse its idempotency key, so it is ordered once. */
export class RechargeAttempt {
  constructor(
    /** The exact body of the request. */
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

/** The device holds a purchase that can't be parsed. It may have been paid, so it must not be ignored. */
export class UnreadableRecharge extends Error {
  override name = 'UnreadableRecharge';
}

/** Shown when the back-end has no order yet for a package that the user has confirmed. Source text. */
export const pendingRechargeNotice =
  'Há uma recarga aguardando confirmação. Verifique o resultado antes de escolher outro pacote.';

const maxRecordLength = 32_768;

/** The one unsettled recharge of a user. */
export class PendingRecharge extends PendingOrder<RechargeAttempt> {
  constructor(apiBase: string, userId: string) {
    super(`orvik.recharge.pending.v1.${encodeURIComponent(apiBase)}.${userId}`, { read, write });
  }
}

const write = (attempt: RechargeAttempt) => JSON.stringify(attempt.toJson());

function read(text: string): RechargeAttempt | undefined {
  if (text.length > maxRecordLength) throw new UnreadableRecharge('It is too long');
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
