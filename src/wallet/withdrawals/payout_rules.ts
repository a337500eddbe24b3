import { tr } from '../../i18n/locale.ts';
import { plainDigits } from '../../i18n/typed_digits.ts';
import type { PayoutMethod, PayoutSnapshot } from './payout_answer.ts';
import { smallestUnits } from './same_payout.ts';

/** Something that was typed can't be sent as it is. The message is for the person, translated. */
export class InputProblem extends Error {
  override name = 'InputProblem';
}

/** Turns dollars as people type them into whole cents: 12,5 becomes 1250. */
export function withdrawalCents(typed: string): string {
  const amount = /^(0|[1-9]\d{0,13})(?:\.(\d{1,2}))?$/.exec(withPoint(typed));
  if (!amount) throw new InputProblem(tr('Informe USD com até duas casas decimais.'));
  const [, whole, decimals = ''] = amount;
  return String(BigInt(whole!) * 100n + BigInt(decimals.padEnd(2, '0')));
}

/** The smallest and the largest amount are the service's: it tells them with the earnings. */
export function checkLimits(cents: string, { minimumCents, maximumCents }: PayoutSnapshot): void {
  if (maximumCents === undefined) throw new TypeError('There is no highest amount');
  if (BigInt(cents) < minimumCents || BigInt(cents) > maximumCents) {
    throw new InputProblem(tr('Escolha um valor dentro do limite de saque.'));
  }
}

/** Whether more was typed than there is, as far as both are known. */
export function isMoreThan(owned: string | undefined, typed: string): boolean {
  const [there, wanted] = [smallestUnits(owned, 8), smallestUnits(withPoint(typed), 8)];
  return there !== undefined && wanted !== undefined && wanted > there;
}

/** What the field says then. Source text. */
export const tooMuch = 'Saldo insuficiente. Disponível: {0}.';

/** Coins as people type them, as the service reads them. */
export function coinAmount(typed: string): string {
  const amount = withPoint(typed);
  if (/^(0|[1-9]\d*)(\.\d{1,6})?$/.test(amount)) return amount;
  throw new InputProblem(tr('Informe a quantidade de Orvik com até seis casas decimais.'));
}

/** Whom the money is for. Nobody is asked to agree to a payout that goes nowhere. */
export function recipientOf(typed: { name: string; key: string }, method: PayoutMethod): { name: string; key: string } {
  const [name, key] = [typed.name.trim(), typed.key.trim()];
  if (name === '') throw new InputProblem(tr('Informe o nome do titular.'));
  if (key !== '') return { name, key };
  throw new InputProblem(method === 'pix' ? tr('Informe a chave Pix.') : tr('Informe o e-mail da conta PayPal.'));
}

/** 1250 cents as one would type them. */
export function typedDollars(cents: bigint): string {
  return `${cents / 100n}.${String(cents % 100n).padStart(2, '0')}`;
}

function withPoint(typed: string): string {
  return plainDigits(typed)
    .trim()
    .replace(/[,\u066b]/g, '.');
}
