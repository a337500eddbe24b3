import { jsonAmount, jsonBigInt, jsonText } from '../data/json.ts';
import { lookUp } from '../data/look_up.ts';
import { localizedDecimalSeparator, localizedInteger } from '../i18n/format.ts';
import { tr } from '../i18n/locale.ts';

/**
 * Formats of amounts. Each place has its own format, because users compare the amounts with the web portal and with
 * receipts. Don't unify them. Amounts are never converted to `number`, so that no digit is lost.
 */

/** An amount of diamonds with grouped digits. */
export function diamondLabel(amount: bigint): string {
  return localizedInteger(String(amount));
}

/** An amount of diamonds with its unit, in lower case. */
export function diamondCount(amount: bigint): string {
  return tr(amount === 1n ? '{0} diamante' : '{0} diamantes', [diamondLabel(amount)]);
}

/** The price of a gift for screen readers, to be read after its name. */
export function diamondWorth(amount: bigint): string {
  return tr(amount === 1n ? '{0} Diamante' : '{0} Diamantes', [diamondLabel(amount)]);
}

export function missingDiamonds(amount: bigint): string {
  return amount === 1n ? tr('Falta 1 diamante.') : tr('Faltam {0} diamantes.', [diamondLabel(amount)]);
}

/** OrvikCoins and dollars, which the back-end sends as decimal text. Drops trailing zeros. */
export function orvikCoinLabel(amount: unknown): string {
  const match = /^(-?)([0-9]+)(?:\.([0-9]+))?$/.exec(jsonText(amount) ?? '');
  if (!match) return '—';
  const [, minus, digits, decimals = ''] = match;
  const whole = localizedInteger(String(BigInt(digits!)));
  const fraction = decimals.replace(/0+$/, '');
  const sign = whole === '0' && !fraction ? '' : minus;
  return `${sign}${whole}${fraction && localizedDecimalSeparator() + fraction}`;
}

const priceSymbols = new Map([
  ['BRL', 'R$'],
  ['USD', 'US$'],
  ['EUR', '€'],
]);

/** A price in the smallest unit of its currency: 1990 of BRL with an exponent of 2 is R$ 19,90. */
export function rechargePriceLabel(amountMinor: unknown, currency: string, exponent: number): string {
  const amount = jsonBigInt(amountMinor);
  if (amount === undefined || amount < 0n || exponent < 0 || exponent > 6) return '—';
  const [whole, fraction] = splitDecimals(amount, exponent);
  const decimals = exponent === 0 ? '' : localizedDecimalSeparator() + fraction;
  return `${priceSymbols.get(currency) ?? currency} ${localizedInteger(whole)}${decimals}`;
}

/** The currencies of the statement. The labels are source texts. */
export const statementCurrencies: Readonly<Record<string, { label: string; decimals: number }>> = {
  diamonds: { label: 'Diamantes', decimals: 0 },
  orvik: { label: 'Orvik', decimals: 6 },
  usd: { label: 'USD', decimals: 8 },
};

/** An amount in the statement, given in the smallest unit of its currency. The digits aren't grouped. */
export function statementAmount(value: unknown, currency: string, { signed = false } = {}): string {
  if (value === undefined || value === null) return tr('Não registrado');
  const amount = jsonAmount(value);
  const known = lookUp(statementCurrencies, currency);
  const [whole, fraction] = splitDecimals(amount < 0n ? -amount : amount, known?.decimals ?? 0);
  const decimals = fraction.replace(/0+$/, '');
  const plus = signed && amount > 0n ? '+' : '';
  const written = `${amount < 0n ? '\u2212' : plus}${whole}${decimals && localizedDecimalSeparator() + decimals}`;
  if (currency !== 'diamonds') return `${written} ${known?.label ?? currency}`;
  return tr(amount === 1n || amount === -1n ? '{0} Diamante' : '{0} Diamantes', [written]);
}

function splitDecimals(amount: bigint, decimals: number): [whole: string, fraction: string] {
  const digits = String(amount).padStart(decimals + 1, '0');
  const point = digits.length - decimals;
  return [digits.slice(0, point), digits.slice(point)];
}
