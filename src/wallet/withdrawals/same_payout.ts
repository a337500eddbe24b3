import type { JsonMap } from '../../data/json.ts';
import type { PayoutMethod, PayoutSnapshot } from './payout_response.ts';

/** A conversion of coins to dollars, or a withdrawal of dollars. `body` lacks only the idempotency key. */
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

/** Identifies a payout by its contents. Two payouts with the same signature count as the same one. */
export function signatureOf({ kind, path, body }: Payout): string {
  // 12,5 and 12,50 are the same conversion.
  const amount = kind === 'conversion' ? String(smallestUnits(body.amount, 6)) : undefined;
  return JSON.stringify({ path, ...(body as JsonMap), amount });
}

/** The listed payouts of the same kind and amount, newest first. */
export function listedLike(
  { kind, body }: Payout,
  { conversions, requests }: PayoutSnapshot,
): ReadonlyArray<{ id: string | undefined }> {
  if (kind === 'withdrawal') return requests.filter(({ amountCents }) => amountCents === body.amountCents);
  // A hundred coins are a dollar. With 6 and 8 decimals, both amounts are the same number of smallest units.
  const units = smallestUnits(body.amount, 6);
  return conversions.filter(({ dollars }) => smallestUnits(dollars, 8) === units);
}

/** A decimal amount as a whole number of smallest units. Undefined if it isn't a number. */
export function smallestUnits(amount: string | undefined, decimals: number): bigint | undefined {
  const [, whole, fraction = ''] = /^(\d+)(?:\.(\d+))?$/.exec(amount ?? '') ?? [];
  return whole === undefined ? undefined : BigInt(whole + fraction.padEnd(decimals, '0').slice(0, decimals));
}
