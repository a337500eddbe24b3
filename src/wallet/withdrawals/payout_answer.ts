import { readDate } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonBigInt, jsonList, jsonMap, jsonText } from '../../data/json.ts';

export type PayoutMethod = 'pix' | 'paypal';

export interface PayoutRequest {
  id: string | undefined;
  amountCents: string;
  status: string;
  recipient: string;
  reason: string | undefined;
  at: Date | undefined;
}

export interface Conversion {
  id: string | undefined;
  /** What it brought. */
  dollars: string | undefined;
  at: Date | undefined;
}

/** Earnings, what may be done with them and what was done: one answer tells it all. */
export interface PayoutSnapshot {
  /** Converting and withdrawing are possible at all. */
  isOpen: boolean;
  isFrozen: boolean;
  /** None where the service doesn't say. */
  canWithdraw: boolean | undefined;
  /** The person may ask for money now. */
  mayRequest: boolean;
  /** They have asked for some already and have to wait. */
  mustWait: boolean;
  nextReset: Date | undefined;
  timezone: string;
  /** How often money can be asked for: a day unless said otherwise. */
  period: string | undefined;
  minimumCents: bigint;
  /** Without it no amount can be checked. */
  maximumCents: bigint | undefined;
  presets: readonly bigint[];
  methods: readonly PayoutMethod[];
  /** Goes back with a request as it came: the service knows by it which rules the person saw. */
  revision: unknown;
  coins: string | undefined;
  available: string | undefined;
  held: string | undefined;
  /** Both with the newest first, and only so many. */
  requests: readonly PayoutRequest[];
  conversions: readonly Conversion[];
}

export function readPayouts(answer: JsonMap): PayoutSnapshot {
  const settings = jsonMap(answer.settings);
  const wallet = jsonMap(answer.wallet);
  const { available, held } = jsonMap(wallet.withdrawal);
  const { canWithdraw } = jsonMap(answer.access);
  const isOpen = settings.enabled === true;
  const isFrozen = jsonMap(answer.protection).withdrawalFrozen === true;
  return {
    isOpen,
    isFrozen,
    canWithdraw: typeof canWithdraw === 'boolean' ? canWithdraw : undefined,
    mayRequest: isOpen && !isFrozen && answer.canRequest === true,
    mustWait: isOpen && canWithdraw === true && answer.canRequest === false,
    nextReset: readDate(answer.nextReset),
    timezone: jsonText(settings.timezone) ?? '',
    period: jsonText(settings.period),
    minimumCents: jsonBigInt(settings.minimumCents) ?? 5n,
    maximumCents: jsonBigInt(settings.maximumCents),
    presets: jsonList(settings.presets)
      .map(jsonBigInt)
      .filter((cents) => cents !== undefined && cents >= 0n) as bigint[],
    methods: [
      ...(settings.pixEnabled === true ? (['pix'] as const) : []),
      ...(settings.paypalEnabled === true ? (['paypal'] as const) : []),
    ],
    revision: settings.revision,
    coins: jsonText(wallet.balance),
    available: jsonText(available),
    held: jsonText(held),
    requests: jsonList(answer.requests).filter(isJsonMap).map(readRequest),
    conversions: jsonList(answer.conversions)
      .filter(isJsonMap)
      .map(({ id, usd, createdAt }) => ({ id: jsonText(id), dollars: jsonText(usd), at: readDate(createdAt) })),
  };
}

function readRequest({ id, amountCents, status, recipient, reason, createdAt }: JsonMap): PayoutRequest {
  return {
    id: jsonText(id),
    amountCents: jsonText(amountCents) ?? '',
    status: jsonText(status) ?? '',
    recipient: jsonText(recipient) ?? '',
    reason: jsonText(reason),
    at: readDate(createdAt),
  };
}
