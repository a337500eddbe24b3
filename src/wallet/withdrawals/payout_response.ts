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
  /** The amount that the conversion added. */
  dollars: string | undefined;
  at: Date | undefined;
}

/** The response of `GET /wallet/withdrawals`: earnings, the rules for paying them out, and past payouts. */
export interface PayoutSnapshot {
  /** False while conversions and withdrawals are switched off for everybody. */
  isOpen: boolean;
  isFrozen: boolean;
  /** Undefined if the back-end doesn't say. */
  canWithdraw: boolean | undefined;
  /** The user may request a withdrawal now. */
  mayRequest: boolean;
  /** The user has already requested a withdrawal in this period. */
  mustWait: boolean;
  nextReset: Date | undefined;
  timezone: string;
  /** How often a withdrawal can be requested. Undefined means daily. */
  period: string | undefined;
  minimumCents: bigint;
  /** Without it, amounts can't be validated. */
  maximumCents: bigint | undefined;
  presets: readonly bigint[];
  methods: readonly PayoutMethod[];
  /** Sent back unchanged with a request. It tells the back-end which rules the user has seen. */
  revision: unknown;
  coins: string | undefined;
  available: string | undefined;
  held: string | undefined;
  /** Both lists start with the newest and have a limited length. */
  requests: readonly PayoutRequest[];
  conversions: readonly Conversion[];
}

export function readPayouts(response: JsonMap): PayoutSnapshot {
  const settings = jsonMap(response.settings);
  const wallet = jsonMap(response.wallet);
  const { available, held } = jsonMap(wallet.withdrawal);
  const { canWithdraw } = jsonMap(response.access);
  const isOpen = settings.enabled === true;
  const isFrozen = jsonMap(response.protection).withdrawalFrozen === true;
  return {
    isOpen,
    isFrozen,
    canWithdraw: typeof canWithdraw === 'boolean' ? canWithdraw : undefined,
    mayRequest: isOpen && !isFrozen && response.canRequest === true,
    mustWait: isOpen && canWithdraw === true && response.canRequest === false,
    nextReset: readDate(response.nextReset),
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
    requests: jsonList(response.requests).filter(isJsonMap).map(readRequest),
    conversions: jsonList(response.conversions)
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
