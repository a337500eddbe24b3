import { tr } from '../../i18n/locale.ts';
import { plainDigits } from '../../i18n/typed_digits.ts';
import type { PayoutMethod, PayoutSnapshot } from './payout_response.ts';
import { smallestUnits } from './same_payout.ts';

/** A typed value that can't be sent. The message is translated and shown to the user. */
export class InputProblem extends Error {
  override name = 'InputProblem';
}

/** Parses typed dollars into whole cents: 12,5 becomes 1250. */
export function withdrawalCents(typed: string): string {
  const amount = /^(0|[1-9]\d{0,13})(?:\.(\d{1,2}))?$/.exec(withPoint(typed));
  if (!amount) throw new InputProblem(tr('Informe USD com até duas casas decimais.'));
  const [, whole, decimals = ''] = amount;
  return String(BigInt(whole!) * 100n + BigInt(decimals.padEnd(2, '0')));
}

/** The limits come from the back-end, with the earnings. */
export function checkLimits(cents: string, { minimumCents, maximumCents }: PayoutSnapshot): void {
  if (maximumCents === undefined) throw new TypeError('There is no highest amount');
  if (BigInt(cents) < minimumCents || BigInt(cents) > maximumCents) {
    throw new InputProblem(tr('Escolha um valor dentro do limite de saque.'));
  }
}

/** Whether the typed amount exceeds the available one. False if either can't be read. */
export function isMoreThan(owned: string | undefined, typed: string): boolean {
  const [there, wanted] = [smallestUnits(owned, 8), smallestUnits(withPoint(typed), 8)];
  return there !== undefined && wanted !== undefined && wanted > there;
}

/** The error text of the field. Source text. */
export const tooMuch = 'Saldo insuficiente. Disponível: {0}.';

/** Converts typed coins to the format of the back-end. */
export function coinAmount(typed: string): string {
  const amount = withPoint(typed);
  if (/^(0|[1-9]\d*)(\.\d{1,6})?$/.test(amount)) return amount;
  throw new InputProblem(tr('Informe a quantidade de Orvik com até seis casas decimais.'));
}

/** Validates the recipient before the user is asked to confirm. */
export function recipientOf(typed: { name: string; key: string }, method: PayoutMethod): { name: string; key: string } {
  const [name, key] = [typed.name.trim(), typed.key.trim()];
  if (name === '') throw new InputProblem(tr('Informe o nome do titular.'));
  if (key !== '') return { name, key };
  throw new InputProblem(method === 'pix' ? tr('Informe a chave Pix.') : tr('Informe o e-mail da conta PayPal.'));
}

/** Formats 1250 cents as a user would type them: 12.50. */
export function typedDollars(cents: bigint): string {
  return `${cents / 100n}.${String(cents % 100n).padStart(2, '0')}`;
}

function withPoint(typed: string): string {
  return plainDigits(typed)
    .trim()
    .replace(/[,\u066b]/g, '.');
}
