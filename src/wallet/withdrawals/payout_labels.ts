import { OrvikLocale } from '../../i18n/locale.ts';
import { rechargePriceLabel } from '../../widgets/money.ts';
import type { PayoutMethod } from './payout_response.ts';

/** Brand names, which aren't translated. */
export const methodNames: Record<PayoutMethod, string> = { pix: 'Pix', paypal: 'PayPal' };

export function centsLabel(cents: unknown): string {
  return rechargePriceLabel(cents, 'USD', 2);
}

/**
 * Formats a date like "07/01 09:05", in the order of the language and in the given time zone, or else in local time.
 */
export function resetLabel(moment: Date | undefined, timeZone?: string): string {
  if (!moment) return '—';
  const digits = { numberingSystem: 'latn', timeZone } as const;
  try {
    const day = moment.toLocaleDateString(OrvikLocale.instance.code, { ...digits, month: '2-digit', day: '2-digit' });
    const time = moment.toLocaleTimeString('pt-BR', { ...digits, hour: '2-digit', minute: '2-digit' });
    return `${day} ${time}`;
  } catch {
    // The browser doesn't know the time zone.
    return resetLabel(moment);
  }
}
