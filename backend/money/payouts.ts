/*
 * Moves a user's earnings from coins to dollars and from dollars to a recipient. `convert` and
 * `withdraw` follow the same order: state must be saved, a repeated request key ends the call
 * quietly, the rules are checked, and only then do wallets and records change. A withdrawal leaves
 * the dollar balance at once and stays under review until `decide` is called, by a timer or a
 * development route. The timers aren't stored, so they are set again from the records after a
 * restart.
 */
import { randomUUID } from 'node:crypto';
import { createdBefore } from '../http/idempotency_keys.ts';
import { ApiError } from '../http/router.ts';
import { phrase, type Text } from '../i18n/phrases.ts';
import { daily, monthly, weekly } from '../rankings/periods.ts';
import { PersonalRecords, Records } from '../restart/records.ts';
import type { Service } from '../service.ts';

export type Method = 'pix' | 'paypal';

export interface Recipient {
  name: string;
  key: string;
}

interface Withdrawal {
  id: string;
  personId: string;
  requestKey: string;
  /**
   * Kept as text, because records are stored as JSON, which has no bigint.
   */
  amountCents: string;
  method: Method;
  /**
   * Name and key joined by `withdraw`, in the form "name · key".
   */
  recipient: string;
  status: 'reviewing' | 'paid' | 'rejected';
  reason?: Text;
  createdAt: number;
  /** The number of its line in the statement. */
  movement: number;
}

interface Conversion {
  id: string;
  personId: string;
  requestKey: string;
  orvik: string;
  usd: string;
  createdAt: string;
}

/** What a user may do with their earnings. By default, withdrawals aren't allowed. */
interface Access {
  canWithdraw: boolean;
  frozen: boolean;
}

export const methodNames: Record<Method, string> = { pix: 'Pix', paypal: 'PayPal' };
/** A user can request one withdrawal in each. */
const periods = { day: daily, week: weekly, month: monthly };
/**
 * In milliseconds, counted from the creation of the request.
 */
const timeToReview = 30_000;
/** Dollars are stored with eight decimals. */
const unitsPerCent = 1_000_000n;
const shownRequests = 50;
/** How many conversions of each user are kept. Every request searches them, and coins can be converted in millionths. */
const maxConversions = 200;
/** Recipients with this word are refused, so that a refusal can be tried out. */
const refusedWord = /recusar/i;

/** Payouts: OrvikCoins are converted to dollars, and withdrawals of dollars are paid after a review. */
export class Payouts {
  settings = {
    enabled: true,
    pixEnabled: true,
    paypalEnabled: true,
    period: 'week' as keyof typeof periods,
    minimumCents: 5,
    maximumCents: 50_000,
    presets: [500, 1000, 2500, 5000],
    timezone: 'America/Sao_Paulo',
    revision: 1,
  };
  private readonly access = new Records<Access>();
  private readonly withdrawals = new PersonalRecords<Withdrawal>();
  private readonly conversions = new PersonalRecords<Conversion>();

  constructor(private readonly service: Service) {
    service.persist('payouts', {
      read: () => ({ settings: this.settings }),
      // Replaces the whole object, so code should read `this.settings` each time instead of
      // keeping a reference from before.
      restore: ({ settings }) => {
        this.settings = settings;
      },
    });
    service.persistRecords('payout access', this.access);
    service.persistRecords('conversions', this.conversions);
    service.persistRecords('withdrawals', this.withdrawals, {
      restore: (withdrawals) => {
        // The records must be in place before the reviews are scheduled, because `decide` ignores
        // a withdrawal that the collection doesn't have.
        this.withdrawals.replace(withdrawals);
        for (const withdrawal of withdrawals.values()) this.scheduleReview(withdrawal);
      },
    });
    // A timer may still be pending for a deleted withdrawal. `decide` finds it missing and does
    // nothing.
    service.onAccountDeletion((personId) => {
      this.access.delete(personId);
      this.withdrawals.deleteAllOf(personId);
      this.conversions.deleteAllOf(personId);
    });
  }

  /**
   * The default isn't stored, so a user has a record only after `allow` was called for them.
   */
  accessOf(personId: string): Access {
    return this.access.get(personId) ?? { canWithdraw: false, frozen: false };
  }

  allow(personId: string, access: Partial<Access>): void {
    this.access.set(personId, { ...this.accessOf(personId), ...access });
  }

  /**
   * Converts OrvikCoins to dollars. 100 coins are a dollar, and dollars have two more decimals, so the amount in the
   * smallest unit stays the same.
   */
  convert(personId: string, requestKey: string, amount: bigint): void {
    const { wallets, persistedState, clock } = this.service;
    // Comes before the lookup of the key, because a quiet return also tells the app that the
    // conversion is done.
    persistedState.requireSaved();
    const orvik = wallets.coins.text(amount);
    // A repetition returns before the rules are checked, so it still succeeds if payouts were
    // disabled in the meantime.
    if (createdBefore(this.conversions.of(personId), requestKey, (known) => known.orvik === orvik)) return;
    this.checkOpen();
    const id = randomUUID();
    const details = { kind: 'conversion', reference: id } as const;
    // Coins are taken first. If the balance is too low this throws, and no dollars have been
    // credited yet. As an example of the shared unit, 1000.123456 coins are 1000123456 millionths,
    // and the same number with eight decimals is 10.00123456 dollars.
    wallets.coins.change(personId, -amount, phrase('Conversão em dólares'), details);
    wallets.dollars.change(personId, amount, phrase('Conversão de OrvikCoin'), details);
    this.conversions.set(id, {
      id,
      personId,
      requestKey,
      orvik,
      usd: wallets.dollars.text(amount),
      createdAt: clock.iso(),
    });
    // Empty up to 200 conversions; with 201, the first one is dropped. This relies on the records
    // being listed oldest first. A request key is recognised only while its conversion is kept.
    for (const old of this.conversions.of(personId).slice(0, -maxConversions)) this.conversions.delete(old.id);
    persistedState.saveNow();
  }

  /** Requests a withdrawal. The amount is reserved until the request is paid or refused. */
  withdraw(
    personId: string,
    requestKey: string,
    { cents, method, recipient, revision }: { cents: bigint; method: Method; recipient: Recipient; revision: unknown },
  ): void {
    const { wallets, persistedState, clock } = this.service;
    persistedState.requireSaved();
    const destination = `${recipient.name} · ${recipient.key}`;
    // The revision isn't compared, so a repetition with newer rules is still the same request.
    const isSame = (known: Withdrawal) =>
      known.amountCents === `${cents}` && known.method === method && known.recipient === destination;
    // Must precede the checks below. The first attempt has used up the period, so its repetition
    // would otherwise be refused with `WITHDRAWAL_PERIOD`.
    if (createdBefore(this.withdrawals.of(personId), requestKey, isSame)) return;
    this.checkOpen();
    const { settings } = this;
    if (this.accessOf(personId).frozen) {
      throw new ApiError(403, 'WITHDRAWAL_FROZEN', 'Sua carteira de saques está congelada. Fale com o suporte.');
    }
    if (!this.accessOf(personId).canWithdraw) {
      throw new ApiError(403, 'WITHDRAWAL_NOT_ALLOWED', 'Para solicitar saque, entre em uma agência.');
    }
    if (revision !== settings.revision) {
      throw new ApiError(409, 'WITHDRAWAL_RULES_CHANGED', 'As regras de saque mudaram. Atualize e confira os limites.');
    }
    if (method === 'pix' ? !settings.pixEnabled : !settings.paypalEnabled) {
      throw new ApiError(409, 'METHOD_UNAVAILABLE', 'Esta forma de recebimento está indisponível. Escolha outra.');
    }
    // Both limits are themselves allowed.
    if (cents < BigInt(settings.minimumCents) || cents > BigInt(settings.maximumCents)) {
      throw new ApiError(422, 'WITHDRAWAL_LIMIT', 'Escolha um valor dentro do limite de saque.');
    }
    if (this.requestOfPeriod(personId)) {
      throw new ApiError(409, 'WITHDRAWAL_PERIOD', 'Você já solicitou um saque neste período.');
    }
    const id = randomUUID();
    // Reserves the amount by taking it from the balance: 1500 cents are 1500000000 units, or 15
    // dollars. It throws if the balance doesn't cover them, so it must come before the record is
    // stored. The number of the returned line lets `decide` update its status later.
    const line = wallets.dollars.change(personId, -cents * unitsPerCent, phrase('Saque solicitado'), {
      kind: 'withdrawal',
      status: 'reviewing',
      method: methodNames[method],
      recipient: destination,
      reference: id,
    });
    const withdrawal: Withdrawal = {
      id,
      personId,
      requestKey,
      amountCents: `${cents}`,
      method,
      recipient: destination,
      status: 'reviewing',
      createdAt: clock.now(),
      movement: line.number,
    };
    this.withdrawals.set(id, withdrawal);
    this.scheduleReview(withdrawal);
    persistedState.saveNow();
  }

  /**
   * Searches from the end, where the latest request is.
   */
  newestUnderReview(personId: string): Withdrawal | undefined {
    return this.withdrawals.of(personId).findLast(({ status }) => status === 'reviewing');
  }

  /** Ends the review. A refusal returns the reserved amount, once. */
  decide(withdrawal: Withdrawal, status: 'paid' | 'rejected', reason?: Text): void {
    // The request was decided before, or the user has deleted their account.
    if (withdrawal.status !== 'reviewing' || !this.withdrawals.has(withdrawal.id)) return;
    const { wallets, persistedState } = this.service;
    // The status changes before any money is returned, so a second call stops at the check above
    // and can't refund again.
    Object.assign(withdrawal, { status, reason });
    // The record was changed in place, so the collection has to be told about it.
    this.withdrawals.touch(withdrawal.id);
    const { personId, amountCents, movement, id } = withdrawal;
    const line = wallets.find(personId, movement);
    if (line) wallets.setStatus(personId, line, status);
    // A paid request needs no change of the balance, because the amount left it when the request
    // was made.
    if (status === 'rejected') {
      wallets.dollars.change(personId, BigInt(amountCents) * unitsPerCent, phrase('Saque recusado: valor devolvido'), {
        kind: 'refund',
        relatedId: id,
      });
    }
    persistedState.saveNow();
  }

  /**
   * Builds all that the earnings page shows, newest entries first. `canRequest` covers the general
   * switch, the user's access and the period, but neither the balance nor the single methods,
   * which `withdraw` checks itself.
   */
  view(personId: string) {
    const { settings, service } = this;
    const { coins, dollars } = service.wallets;
    const { canWithdraw, frozen } = this.accessOf(personId);
    const period = periods[settings.period];
    const own = this.withdrawals.of(personId);
    // Reserved amounts are no longer in the balance, so they are added up from the requests under
    // review.
    const held = own
      .filter(({ status }) => status === 'reviewing')
      .reduce((sum, { amountCents }) => sum + BigInt(amountCents) * unitsPerCent, 0n);
    return {
      settings,
      wallet: {
        balance: coins.text(coins.balance(personId)),
        withdrawal: { available: dollars.text(dollars.balance(personId)), held: dollars.text(held) },
      },
      protection: { withdrawalFrozen: frozen },
      access: { canWithdraw },
      canRequest: settings.enabled && canWithdraw && !frozen && !this.requestOfPeriod(personId),
      nextReset: new Date(period.endOf(period.startOf(service.clock.now()))).toISOString(),
      requests: own
        .slice(-shownRequests)
        .reverse()
        .map(({ id, amountCents, method, status, recipient, reason, createdAt }) => ({
          id,
          amountCents,
          method,
          status,
          recipient,
          ...(reason && { reason }),
          createdAt: new Date(createdAt).toISOString(),
        })),
      conversions: this.conversions
        .of(personId)
        .slice(-shownRequests)
        .reverse()
        .map(({ id, orvik, usd, createdAt }) => ({ id, orvik, usd, createdAt })),
    };
  }

  /**
   * The withdrawal that uses up the current period. Refused ones don't count, so that a user can correct the recipient.
   */
  private requestOfPeriod(personId: string): Withdrawal | undefined {
    // Uses the period that is set now, even for older requests. After a change from week to day, a
    // request from yesterday no longer counts.
    const start = periods[this.settings.period].startOf(this.service.clock.now());
    return this.withdrawals.of(personId).find(({ status, createdAt }) => status !== 'rejected' && createdAt >= start);
  }

  private checkOpen(): void {
    if (this.settings.enabled) return;
    throw new ApiError(409, 'PAYOUTS_DISABLED', 'Conversão e saques temporariamente indisponíveis.');
  }

  private scheduleReview(withdrawal: Withdrawal): void {
    // After a restart this is called for all stored withdrawals, including those already decided.
    if (withdrawal.status !== 'reviewing') return;
    // Matches the word anywhere in the name or the key, in upper or lower case.
    const refused = refusedWord.test(withdrawal.recipient);
    const reason = phrase('Não encontramos uma conta com esses dados. Confira e solicite novamente.');
    const decide = () => this.decide(withdrawal, refused ? 'rejected' : 'paid', refused ? reason : undefined);
    // After a restart only the rest of the time is waited: a request made 10 seconds ago has 20
    // left, and one made 45 seconds ago is decided with no further delay. The upper bound matters
    // if the clock is now behind the time of creation, which would otherwise prolong the review.
    const left = withdrawal.createdAt + timeToReview - this.service.clock.now();
    this.service.clock.after(Math.min(timeToReview, Math.max(0, left)), decide);
  }
}
