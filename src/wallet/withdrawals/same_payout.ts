import type { JsonMap } from '../../data/json.ts';
import type { PayoutMethod, PayoutSnapshot } from './payout_answer.ts';

/** Earnings become dollars, or dollars leave the service. What is sent for it, but for the key of the request. */
export type Payout =
  | { kind: 'conversion'; path: '/wallet/convert'; body: { amount: string } }
  | {
      kind: 'withdrawal';
      path: '/wallet/withdrawals';
      body: {
        amountCents: string;
        method: PayoutMethod;
        recipient: { name: string; key: string };
        revision: unknown;
      };
    };

/** Two payouts with the same signature are the same to whoever asks for them. */
export function signatureOf({ kind, path, body }: Payout): string {
  // 12,5 typed anew as 12,50 is still the same conversion.
  const amount = kind === 'conversion' ? String(smallestUnits(body.amount, 6)) : undefined;
  return JSON.stringify({ path, ...(body as JsonMap), amount });
}

/** The payouts like this one that the service lists, the newest first. */
export function listedLike(
  { kind, body }: Payout,
  { conversions, requests }: PayoutSnapshot,
): ReadonlyArray<{ id: string | undefined }> {
  if (kind === 'withdrawal') return requests.filter(({ amountCents }) => amountCents === body.amountCents);
  // A hundred coins are a dollar: in the smallest units of both, the number stays the same.
  const units = smallestUnits(body.amount, 6);
  return conversions.filter(({ dollars }) => smallestUnits(dollars, 8) === units);
}

/** A decimal amount as a whole number of its smallest units; nothing where it isn't one. */
export function smallestUnits(amount: string | undefined, decimals: number): bigint | undefined {
  const [, whole, fraction = ''] = /^(\d+)(?:\.(\d+))?$/.exec(amount ?? '') ?? [];
  return whole === undefined ? undefined : BigInt(whole + fraction.padEnd(decimals, '0').slice(0, decimals));
}
