import { type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import { isExternalGateway } from './recharge_order.ts';
import { paymentKeyOf, RechargePackage } from './recharge_package.ts';
import { alone, readRechargeAttempt, writeRechargeAttempt } from './recharge_store.ts';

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

const longestRecord = 32_768;

/** The one purchase that a person has under way, as the device keeps it for all its tabs. */
export class PendingRecharge {
  private readonly key: string;
  /** The request key of the purchase that was seen there. */
  private seen: string | undefined;
  /** The request key of the purchase that was settled last. The device may not have been able to forget it. */
  private settled: string | undefined;

  constructor(apiBase: string, userId: string) {
    this.key = `orvik.recharge.pending.v1.${encodeURIComponent(apiBase)}.${userId}`;
  }

  async read(): Promise<RechargeAttempt | undefined> {
    const text = await readRechargeAttempt(this.key);
    if (text === undefined) return undefined;
    if (text.length > longestRecord) throw new UnreadableRecharge('It is too long');
    const record = readRecord(text);
    const body = jsonMap(record.body);
    if (isOrderBody(body)) {
      this.seen = String(body.requestKey);
      return new RechargeAttempt(body, new RechargePackage(jsonMap(record.offer)));
    }
    if (jsonText(body.requestKey) !== undefined) throw new UnreadableRecharge('It has a key, but no order');
    await writeRechargeAttempt(this.key, undefined);
    return undefined;
  }

  /**
   * Makes sure that the purchase is kept before anything is sent for it. Gives the one that is kept now: another tab may
   * have begun its own, or may have settled this one, and then there is none.
   */
  keep(attempt: RechargeAttempt): Promise<RechargeAttempt | undefined> {
    return alone(this.key, async () => {
      const wasSeen = this.seen === attempt.requestKey;
      const kept = await this.read();
      if (kept?.requestKey === attempt.requestKey) return attempt;
      if (kept && kept.requestKey !== this.settled) return kept;
      if (wasSeen) return undefined;
      await writeRechargeAttempt(this.key, JSON.stringify(attempt.toJson()));
      this.seen = attempt.requestKey;
      return attempt;
    });
  }

  /** It is settled. What can't be forgotten is asked about once more at the next start. */
  async forget(attempt: RechargeAttempt): Promise<void> {
    this.settled = attempt.requestKey;
    await alone(this.key, async () => {
      const kept = await this.read();
      if (kept?.requestKey === attempt.requestKey) await writeRechargeAttempt(this.key, undefined);
    }).catch(() => {});
  }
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
