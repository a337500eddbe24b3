import { randomInt, randomUUID } from 'node:crypto';
import { day, hour, minute } from '../../contract/durations.ts';
import { codeLifetime, OfficialChannels } from '../chat/official_channels.ts';
import type { Caller } from '../dev_hooks/developer_access.ts';
import { ApiError } from '../http/router.ts';
import { AttemptLimiterByAddress } from '../limits/attempt_limiter.ts';
import type { Service } from '../service.ts';

type Purpose = 'register' | 'phone' | 'reset' | 'deletion';

interface Challenge<T> {
  purpose: Purpose;
  destination: string;
  code: string;
  /** The IP address of the request. */
  askedFrom: string;
  /** No code was sent and none is accepted. An unknown address gets the same response as a known one. */
  isDecoy: boolean;
  wrongCodes: number;
  expiresAt: number;
  usedAt?: number;
  subject: T;
}

const lifetime = 10 * minute;
const retryAfter = 60;
const maxWrongCodes = 5;
const maxWrongCodesPerDay = 20;
/** A confirmation can be repeated for this long, in case its response was lost. */
const repeatTime = 60_000;
/** Always accepted from this machine. */
const testCode = '000000';

const wrongCode = new ApiError(
  422,
  'INVALID_CODE',
  'Este código não confere. Verifique os 6 dígitos e tente novamente.',
);
const tooManyToday = new ApiError(
  429,
  'TOO_MANY_ATTEMPTS',
  'Foram muitos códigos errados hoje. Tente novamente amanhã.',
);
const expired = new ApiError(410, 'CODE_EXPIRED', 'Seu código expirou. Solicite um novo para continuar.');

/** Confirmation codes sent by e-mail or SMS. They appear in the log. */
export class Challenges {
  /** In order of creation. */
  private readonly byId = new Map<string, Challenge<unknown>>();
  /**
   * The latest challenge for each purpose, destination and sender's address. Its code is also accepted for older
   * challenges, because the response with the new challenge may have been lost.
   */
  private readonly newest = new Map<string, Challenge<unknown>>();
  private readonly sendLimits: AttemptLimiterByAddress;
  /** For all codes of a destination. Otherwise, requesting new codes for weeks would allow enough guesses. */
  private readonly guesses: AttemptLimiterByAddress;

  constructor(private readonly service: Service) {
    this.sendLimits = new AttemptLimiterByAddress(service.clock, 10, hour);
    // One user's guesses must not lock out everybody else of a mobile network or school for a day.
    this.guesses = new AttemptLimiterByAddress(service.clock, maxWrongCodesPerDay, day, {
      windowForAllSubjects: hour,
      refusal: tooManyToday,
    });
  }

  send<T>(purpose: Purpose, destination: string, subject: T, { address }: Caller, { isDecoy = false } = {}) {
    this.sendLimits.count(destination, address);
    this.forgetOld();
    const challengeId = randomUUID();
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    const expiresIn = purpose === 'phone' ? codeLifetime : lifetime;
    const expiresAt = this.service.clock.now() + expiresIn;
    const challenge = { purpose, destination, code, askedFrom: address, isDecoy, wrongCodes: 0, expiresAt, subject };
    this.byId.set(challengeId, challenge);
    this.newest.set(keyOf(challenge), challenge);
    if (!isDecoy) this.service.log(`Código para ${destination}: ${code}`);
    const known = purpose === 'phone' && this.service.people.findByPhone(destination);
    if (known) this.service.get(OfficialChannels).postCode(known.id, code);
    return { challengeId, maskedDestination: masked(destination), expiresIn: expiresIn / 1000, retryAfter };
  }

  /** Sends a new code for the same purpose. */
  resend(purpose: Purpose, id: unknown, caller: Caller) {
    const challenge = this.find(purpose, id);
    return this.send(purpose, challenge.destination, challenge.subject, caller, challenge);
  }

  /** Returns what the challenge is about without checking a code, for proofs that were verified elsewhere. */
  subject<T>(purpose: Purpose, id: unknown): T {
    return this.find(purpose, id).subject as T;
  }

  confirm<T>(purpose: Purpose, { challengeId, code }: Record<string, unknown>, caller: Caller): T {
    const challenge = this.find(purpose, challengeId);
    const now = this.service.clock.now();
    if (challenge.usedAt !== undefined && now - challenge.usedAt > repeatTime) throw expired;
    if (challenge.wrongCodes >= maxWrongCodes) {
      throw new ApiError(429, 'TOO_MANY_ATTEMPTS', 'Foram muitas tentativas com este código. Solicite um novo.');
    }
    this.guesses.count(challenge.destination, caller.address);
    const sent = [challenge, this.newest.get(keyOf(challenge))!];
    const fits = sent.some((each) => codeFits(code, each.code, caller));
    if (challenge.isDecoy || !fits) {
      challenge.wrongCodes += 1;
      throw wrongCode;
    }
    challenge.usedAt ??= now;
    for (const limits of [this.sendLimits, this.guesses]) limits.succeeded(challenge.destination, caller.address);
    return challenge.subject as T;
  }

  private forgetOld(): void {
    for (const [id, challenge] of this.byId) {
      if (challenge.expiresAt > this.service.clock.now()) return;
      this.byId.delete(id);
      const key = keyOf(challenge);
      if (this.newest.get(key) === challenge) this.newest.delete(key);
    }
  }

  private find(purpose: Purpose, id: unknown): Challenge<unknown> {
    const challenge = this.byId.get(String(id));
    if (challenge?.purpose !== purpose || challenge.expiresAt <= this.service.clock.now()) throw expired;
    return challenge;
  }
}

/** The purpose, destination and sender of a challenge as a map key. */
function keyOf({ purpose, destination, askedFrom }: Challenge<unknown>): string {
  return `${purpose} ${destination} ${askedFrom}`;
}

/** `a•••@orvik.test`, or the last four digits of a phone number. */
function masked(destination: string): string {
  const [name, domain] = destination.split('@');
  return domain ? `${name!.slice(0, 1)}•••@${domain}` : `•••• ${destination.slice(-4)}`;
}

/** On this machine, the test code is accepted instead of the one that was sent. */
export function codeFits(code: unknown, sent: string, { isDeveloper }: Caller): boolean {
  return code === sent || (isDeveloper && code === testCode);
}
