import { rechargePriceLabel } from '../../widgets/money.ts';
import type { PayoutMethod } from './payout_snapshot.ts';

/** Names that no language changes. */
export const methodNames: Record<PayoutMethod, string> = { pix: 'Pix', paypal: 'PayPal' };

export function centsLabel(cents: unknown): string {
  return rechargePriceLabel(cents, 'USD', 2);
}

/** 07/01 09:05, by the clocks of a time zone, or by the person's own. */
export function resetLabel(moment: Date | undefined, timeZone?: string): string {
  if (!moment) return '—';
  const twoDigits = { day: '2-digit', month: '2-digit', hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const;
  try {
    return moment.toLocaleString('pt-BR', { ...twoDigits, timeZone }).replace(',', '');
  } catch {
    // The browser doesn't know the zone.
    return resetLabel(moment);
  }
}
