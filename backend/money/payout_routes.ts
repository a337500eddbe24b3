/*
 * Turns request bodies into checked values for `Payouts` and answers with its view of the user.
 * Amounts, method and recipient are parsed here and throw an `ApiError` before any money moves,
 * while limits, permissions and balances are left to `Payouts`. The development routes change the
 * rules, a user's access or the outcome of a review on the same `Payouts` object, so their effect
 * is immediate.
 */
import { personNamed } from '../dev_hooks/general_hooks.ts';
import { requestKeyOf } from '../http/idempotency_keys.ts';
import { ApiError } from '../http/router.ts';
import type { Service } from '../service.ts';
import { textOf } from '../written_text.ts';
import type { Method, Payouts, Recipient } from './payouts.ts';

const switches = ['enabled', 'pixEnabled', 'paypalEnabled'] as const;
const numbers = ['minimumCents', 'maximumCents'] as const;

/** Routes of the earnings page. Each returns everything that the page shows. */
export function addPayoutRoutes(service: Service, payouts: Payouts): void {
  const { router, dev, persistedState } = service;
  router.on('GET', '/wallet/withdrawals', ({ person }) => {
    // After a lost response, the app takes a listed payout as confirmed. Until it is saved, a restart could undo it.
    persistedState.requireSaved();
    return payouts.view(person.id);
  });

  router.on('POST', '/wallet/convert', ({ person, body }) => {
    payouts.convert(person.id, requestKeyOf(body), coinUnits(body.amount));
    return payouts.view(person.id);
  });

  router.on('POST', '/wallet/withdrawals', ({ person, body }) => {
    const requestKey = requestKeyOf(body);
    const method = methodOf(body.method);
    const { revision } = body;
    // The revision is passed on unparsed. `withdraw` compares it strictly with a number, so the
    // text "1" doesn't match revision 1.
    const request = { cents: centsOf(body.amountCents), method, recipient: recipientOf(body, method), revision };
    payouts.withdraw(person.id, requestKey, request);
    return payouts.view(person.id);
  });

  dev.on(
    'POST',
    '/dev/payouts',
    'changes the rules of payouts: {enabled?, pixEnabled?, paypalEnabled?, period?, minimumCents?, maximumCents?}',
    ({ body }) => {
      // This is the live object that `Payouts` reads and persists, so the assignments below take
      // effect without a setter.
      const { settings } = payouts;
      for (const key of switches) if (typeof body[key] === 'boolean') settings[key] = body[key];
      // Numbers given as text, such as "500", are ignored rather than converted.
      for (const key of numbers) if (Number.isInteger(body[key])) settings[key] = Number(body[key]);
      const { period } = body;
      if (period === 'day' || period === 'week' || period === 'month') settings.period = period;
      // Rises even if no field was recognised. Withdrawals that carry an earlier revision are then
      // refused until the app has loaded the rules again.
      settings.revision += 1;
      return { settings };
    },
  );
  dev.on(
    'POST',
    '/dev/payout-access',
    'allows or forbids a user to withdraw, or freezes their withdrawals: {person, canWithdraw?, frozen?}',
    ({ body }) => {
      const { id } = personNamed(service, body.person);
      const { canWithdraw, frozen } = body;
      // Spreading `false` adds no key, so an omitted field keeps its stored value. An explicit
      // `undefined` would overwrite it when `allow` merges the objects.
      payouts.allow(id, {
        ...(typeof canWithdraw === 'boolean' && { canWithdraw }),
        ...(typeof frozen === 'boolean' && { frozen }),
      });
      return { ...payouts.accessOf(id) };
    },
  );
  dev.on(
    'POST',
    '/dev/withdrawal',
    'decides a user’s latest withdrawal under review: {person, status: "paid" or "rejected", reason?}',
    ({ body }) => {
      const { id } = personNamed(service, body.person);
      const withdrawal = payouts.newestUnderReview(id);
      if (!withdrawal) throw new ApiError(404, 'WITHDRAWAL_NOT_FOUND', 'This person has no withdrawal under review.');
      const reason = typeof body.reason === 'string' ? body.reason : undefined;
      // Any status other than "rejected" counts as paid, including a missing one.
      payouts.decide(withdrawal, body.status === 'rejected' ? 'rejected' : 'paid', reason);
      return payouts.view(id);
    },
  );
}

/** Parses coins such as `12.5` into millionths. */
function coinUnits(amount: unknown): bigint {
  // Refuses signs, leading zeros, exponents and a seventh decimal. A JSON number is checked in its
  // printed form, so 1e21 is refused as "1e+21".
  const parts = /^(0|[1-9]\d{0,19})(?:\.(\d{1,6}))?$/.exec(digitsOf(amount));
  // Padding the decimals to six digits makes the joined digits a count of millionths without
  // rounding: "12.5" becomes "12" + "500000", which is 12500000n. Zero matches the pattern but is
  // refused below.
  const units = parts ? BigInt(parts[1]! + (parts[2] ?? '').padEnd(6, '0')) : 0n;
  if (units > 0n) return units;
  throw new ApiError(422, 'INVALID_AMOUNT', 'Informe a quantidade de Orvik com até seis casas decimais.');
}

/**
 * Takes whole cents only. Zero passes here and is refused later by the minimum in `withdraw`.
 */
function centsOf(amount: unknown): bigint {
  const cents = digitsOf(amount);
  if (/^\d{1,16}$/.test(cents)) return BigInt(cents);
  throw new ApiError(422, 'INVALID_AMOUNT', 'Confira o valor informado.');
}

/** Accepts text and numbers only, because an array such as `["5"]` would also convert to "5". */
function digitsOf(amount: unknown): string {
  return typeof amount === 'string' || typeof amount === 'number' ? `${amount}` : '';
}

function methodOf(method: unknown): Method {
  if (method === 'pix' || method === 'paypal') return method;
  throw new ApiError(422, 'METHOD_UNAVAILABLE', 'Escolha como deseja receber.');
}

function recipientOf({ recipient }: Record<string, unknown>, method: Method): Recipient {
  // `Object` turns a missing or null recipient into an empty object, so `textOf` can refuse the
  // name instead of a property access failing.
  const given = Object(recipient) as Record<string, unknown>;
  const name = textOf(given, 'name', { min: 2, max: 120, refusal: 'Informe o nome do titular.' });
  const pix = method === 'pix';
  const key = textOf(given, 'key', {
    min: 3,
    max: 140,
    refusal: pix ? 'Informe a chave Pix.' : 'Informe o e-mail da conta PayPal.',
  });
  // A Pix key can be a phone number, a document number, an email address or a random key, so only
  // its length is checked. PayPal needs something that looks like an email address.
  if (!pix && !/^\S+@\S+\.\S+$/.test(key)) {
    throw new ApiError(422, 'INVALID_RECIPIENT', 'Informe o e-mail da conta PayPal.');
  }
  return { name, key };
}
