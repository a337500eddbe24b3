import { jsonText } from '../data/json.ts';
import { localizedDecimalSeparator, localizedInteger } from '../i18n/format.ts';

/** An amount of OrvikCoins, which travels as decimal text. Never through a number: it keeps every digit. */
export function orvikCoinLabel(amount: unknown): string {
  const match = /^(-?)([0-9]+)(?:\.([0-9]+))?$/.exec(jsonText(amount) ?? '');
  if (!match) return '—';
  const [, minus, digits, decimals = ''] = match;
  const whole = localizedInteger(String(BigInt(digits!)));
  const fraction = decimals.replace(/0+$/, '');
  const sign = whole === '0' && !fraction ? '' : minus;
  return `${sign}${whole}${fraction && localizedDecimalSeparator() + fraction}`;
}
