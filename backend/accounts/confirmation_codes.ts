import { randomInt, randomUUID } from 'node:crypto';
import { codeLife, officialChannelsOf } from '../chat/official_channels.ts';
import type { Caller } from '../dev_hooks/developer_access.ts';
import { ApiError } from '../http/router.ts';
import { Attempts, AttemptsByAddress } from '../limits/attempts.ts';
import type { Service } from '../service.ts';

type Purpose = 'register' | 'phone' | 'reset' | 'deletion';

interface Challenge<T> {
  purpose: Purpose;
  destination: string;
  code: string;
  /** The address of whoever asked. */
  askedFrom: string;
  /** Nothing was sent and no code fits: an unknown address gets the same answer as a known one. */
  hollow: boolean;
  wrongCodes: number;
  expiresAt: number;
  usedAt?: number;
  subject: T;
}

const lifetime = 10 * 60_000;
const retryAfter = 60;
const mostWrongCodes = 5;
/** A confirmation whose answer was lost may be sent again for this long. */
const repeatable = 60_000;
const hour = 60 * 60_000;
/** Always fits for whoever sits at this machine. */
const testCode = '000000';

const wrongCode = new ApiError(
  422,
  'INVALID_CODE',
  'Este código não confere. Verifique os 6 dígitos e tente novamente.',
);
const expired = new ApiError(410, 'CODE_EXPIRED', 'Seu código expirou. Solicite um novo para continuar.');

/** Codes sent by e-mail or SMS, which appear in the log. */
export class Challenges {
  /** The oldest first. */
  private readonly byId = new Map<string, Challenge<unknown>>();
  /** What was sent last for each matter: whoever has lost the answer to that request still holds an earlier challenge. */
  private readonly newest = new Map<string, Challenge<unknown>>();
  private readonly sendings: AttemptsByAddress;
  private readonly senders: Attempts;
  private readonly service: Service;

  constructor(service: Service) {
    this.service = service;
    this.sendings = new AttemptsByAddress(service.clock, 10, hour);
    this.senders = new Attempts(service.clock, 100, hour);
  }

  send<T>(purpose: Purpose, destination: string, subject: T, { address }: Caller, { hollow = false } = {}) {
    this.senders.count(address);
    this.sendings.count(destination, address);
    this.forgetOld();
    const challengeId = randomUUID();
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    const expiresIn = purpose === 'phone' ? codeLife : lifetime;
    const expiresAt = this.service.clock.now() + expiresIn;
    const challenge = { purpose, destination, code, askedFrom: address, hollow, wrongCodes: 0, expiresAt, subject };
    this.byId.set(challengeId, challenge);
    this.newest.set(matterOf(challenge), challenge);
    if (!hollow) this.service.log(`Código para ${destination}: ${code}`);
    const known = purpose === 'phone' && this.service.people.withPhone(destination);
    if (known) officialChannelsOf(this.service).postCode(known.id, code);
    return { challengeId, maskedDestination: masked(destination), expiresIn: expiresIn / 1000, retryAfter };
  }

  /** A new code for the same matter. */
  resend(purpose: Purpose, id: unknown, caller: Caller) {
    const challenge = this.find(purpose, id);
    return this.send(purpose, challenge.destination, challenge.subject, caller, challenge);
  }

  /** What the challenge is about, without judging a code: for proofs that somebody else has checked. */
  subject<T>(purpose: Purpose, id: unknown): T {
    return this.find(purpose, id).subject as T;
  }

  confirm<T>(purpose: Purpose, { challengeId, code }: Record<string, unknown>, caller: Caller): T {
    const challenge = this.find(purpose, challengeId);
    const now = this.service.clock.now();
    if (challenge.usedAt !== undefined && now - challenge.usedAt > repeatable) throw expired;
    if (challenge.wrongCodes >= mostWrongCodes) {
      throw new ApiError(429, 'TOO_MANY_ATTEMPTS', 'Foram muitas tentativas com este código. Solicite um novo.');
    }
    const sent = [challenge, this.newest.get(matterOf(challenge))!];
    const fits = sent.some((each) => codeFits(code, each.code, caller));
    if (challenge.hollow || !fits) {
      challenge.wrongCodes += 1;
      throw wrongCode;
    }
    challenge.usedAt ??= now;
    this.sendings.succeeded(challenge.destination, caller.address);
    return challenge.subject as T;
  }

  private forgetOld(): void {
    for (const [id, challenge] of this.byId) {
      if (challenge.expiresAt > this.service.clock.now()) return;
      this.byId.delete(id);
      const matter = matterOf(challenge);
      if (this.newest.get(matter) === challenge) this.newest.delete(matter);
    }
  }

  private find(purpose: Purpose, id: unknown): Challenge<unknown> {
    const challenge = this.byId.get(String(id));
    if (challenge?.purpose !== purpose || challenge.expiresAt <= this.service.clock.now()) throw expired;
    return challenge;
  }
}

/** Who asked for a code, where it goes, and for what. */
function matterOf({ purpose, destination, askedFrom }: Challenge<unknown>): string {
  return `${purpose} ${destination} ${askedFrom}`;
}

/** `a•••@orvik.test`, or the last four digits of a number. */
function masked(destination: string): string {
  const [name, domain] = destination.split('@');
  return domain ? `${name!.slice(0, 1)}•••@${domain}` : `•••• ${destination.slice(-4)}`;
}

/** Whoever sits at this machine needn't look for the code that was sent. */
export function codeFits(code: unknown, sent: string, { isDeveloper }: Caller): boolean {
  return code === sent || (isDeveloper && code === testCode);
}
