import { jsonAmount, jsonBigInt, jsonText } from '../data/json.ts';
import { lookUp } from '../data/look_up.ts';
import { localizedDecimalSeparator, localizedInteger } from '../i18n/format.ts';
import { tr } from '../i18n/locale.ts';

/**
 * How amounts are written. Each place has a rule of its own, and people compare them with what the web portal and the
 * receipts say: they are not to be made alike. None goes through a number, so every digit is kept.
 */

/** Diamonds, grouped as the language groups digits. */
export function diamondLabel(amount: bigint): string {
  return localizedInteger(String(amount));
}

/** So many diamonds, within a text. */
export function diamondCount(amount: bigint): string {
  return tr(amount === 1n ? '{0} diamante' : '{0} diamantes', [diamondLabel(amount)]);
}

/** What a gift costs, as its name is followed by it for people who don't see the sign. */
export function diamondWorth(amount: bigint): string {
  return amount === 1n ? tr('{0} Diamante', [diamondLabel(amount)]) : `${diamondLabel(amount)} ${tr('Diamantes')}`;
}

export function missingDiamonds(amount: bigint): string {
  return amount === 1n ? tr('Falta 1 diamante.') : tr('Faltam {0} diamantes.', [diamondLabel(amount)]);
}

/** OrvikCoins and dollars, which travel as decimal text: without needless zeros. */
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

/** A price in the smallest unit of its currency: 1990 of BRL with two decimals is R$ 19,90. */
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

/** An amount of the statement, in the smallest unit of its currency. Its digits aren't grouped. */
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
