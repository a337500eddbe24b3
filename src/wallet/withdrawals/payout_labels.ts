import { rechargePriceLabel } from '../money.ts';
import type { PayoutMethod } from './payout_snapshot.ts';

/** Names that no language changes. */
export const methodNames: Record<PayoutMethod, string> = { pix: 'Pix', paypal: 'PayPal' };

export function centsLabel(cents: unknown): string {
  return rechargePriceLabel(cents, 'USD', 2);
}

/** 07/01 09:05 in local time. */
export function resetLabel(moment: Date | undefined): string {
  if (!moment) return '—';
  const two = (number: number) => String(number).padStart(2, '0');
  return `${two(moment.getDate())}/${two(moment.getMonth() + 1)} ${two(moment.getHours())}:${two(moment.getMinutes())}`;
}
