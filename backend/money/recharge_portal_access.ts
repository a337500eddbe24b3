import { createHash, randomBytes, randomInt } from 'node:crypto';
import { minute } from '../../contract/durations.ts';
import { codeFits } from '../accounts/confirmation_codes.ts';
import { OfficialChannels } from '../chat/official_channels.ts';
import type { Caller } from '../dev_hooks/developer_access.ts';
import { ApiError } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import { AttemptLimiter, AttemptLimiterByAddress } from '../limits/attempt_limiter.ts';
import type { Service } from '../service.ts';

/** A browser's access to the recharge portal. */
export interface BrowserAccess {
  /** Known only to this browser. */
  secret: string;
  /**
   * The content of the QR code, a hash of `secret`. Reading it allows approving the browser, but not using its access.
   */
  qr: string;
  status: 'waiting' | 'approved' | 'refused';
  /** The user who approved the browser, or to whom its code was sent. */
  personId?: string;
  code?: string;
  expiresAt: number;
}

const qrPrefix = 'orvik-pay:v1:';
const timeToApprove = 5 * minute;
const timeToRecharge = 30 * minute;
const maxCodesPerHour = 5;
const maxTriesPerCode = 5;
/** The limit per address, which thousands of users of a mobile network can share. */
const maxWaiting = 1_000;

/** Lets users recharge in a browser without signing in there. They approve it in the app. */
export class PayAccess {
  /** Sorted by when the access was started or approved, oldest first. */
  readonly byQr = new Map<string, BrowserAccess>();
  /** Limits accesses per address, because they are held in memory. */
  private readonly openings: AttemptLimiter;
  private readonly codes: AttemptLimiterByAddress;
  private readonly tries: AttemptLimiter;

  constructor(private readonly service: Service) {
    this.openings = new AttemptLimiter(service.clock, maxWaiting, timeToApprove);
    this.codes = new AttemptLimiterByAddress(service.clock, maxCodesPerHour, 60 * minute);
    this.tries = new AttemptLimiter(service.clock, maxTriesPerCode, timeToApprove);
    const serviceName = 'Orvik Pay';

    service.router.on('POST', '/pay/access/inspect', ({ person, body }) => {
      this.requireScannable(body.qr, person.id);
      return { serviceName };
    });
    service.router.on('POST', '/pay/access/approve', ({ person, body }) => {
      const access = this.requireScannable(body.qr, person.id);
      const approved = body.approve === true;
      // A repeated approval doesn't extend the access. A refusal ends it, also after an approval whose response was
      // lost.
      if (access.status === 'waiting' || !approved) this.decide(access, person.id, approved);
      return { serviceName };
    });
    service.sessions.allClosed.subscribe((personId) => {
      for (const access of this.byQr.values()) if (access.personId === personId) this.byQr.delete(access.qr);
    });
  }

  begin({ address }: Caller): BrowserAccess {
    this.openings.count(address);
    // Approved accesses last longer, so later ones may have expired before them.
    for (const { qr, status } of this.byQr.values()) if (this.findByQr(qr) && status !== 'approved') break;
    const secret = randomBytes(24).toString('base64url');
    const access: BrowserAccess = {
      secret,
      qr: qrOf(secret),
      status: 'waiting',
      expiresAt: this.service.clock.now() + timeToApprove,
    };
    this.byQr.set(access.qr, access);
    return access;
  }

  /** Sends a code to the user's signed-in devices. The response is the same for unknown ids. */
  beginWithId(publicId: string, caller: Caller): BrowserAccess {
    this.codes.count(publicId, caller.address);
    const access = this.begin(caller);
    access.code = `${randomInt(1_000_000)}`.padStart(6, '0');
    const person = this.service.people.findBy('publicId', publicId);
    if (!person) return access;
    access.personId = person.id;
    this.service.get(OfficialChannels).post(person.id, {
      channel: 'news',
      title: phrase('Seu código para recarregar'),
      body: phrase(
        '{0} é o seu código para recarregar no navegador. Ele permite somente recargas na sua conta. Se não foi você quem pediu, ignore este aviso.',
        access.code,
      ),
      expiresAt: new Date(access.expiresAt).toISOString(),
    });
    return access;
  }

  enterCode(access: BrowserAccess, code: string, caller: Caller): void {
    if (access.status !== 'waiting' || !access.code) return;
    this.tries.count(access.secret);
    if (!access.personId || !codeFits(code.trim(), access.code, caller)) {
      throw new ApiError(422, 'INVALID_CODE', 'Este código não confere. Verifique os 6 dígitos e tente novamente.');
    }
    this.codes.succeeded(this.service.people.get(access.personId).publicId, caller.address);
    this.decide(access, access.personId, true);
  }

  find(secret: string): BrowserAccess | undefined {
    return this.findByQr(qrOf(secret));
  }

  private findByQr(qr: string): BrowserAccess | undefined {
    const access = this.byQr.get(qr);
    if (access && access.expiresAt > this.service.clock.now()) return access;
    this.byQr.delete(qr);
    return undefined;
  }

  private decide(access: BrowserAccess, personId: string, approved: boolean): void {
    access.status = approved ? 'approved' : 'refused';
    access.personId = personId;
    if (!approved) return;
    access.expiresAt = this.service.clock.now() + timeToRecharge;
    this.byQr.delete(access.qr);
    this.byQr.set(access.qr, access);
  }

  /**
   * Finds the access for a scanned code. After an approval, only the same user can use the code again. After a refusal,
   * it is invalid.
   */
  private requireScannable(qr: unknown, personId: string): BrowserAccess {
    const open = this.findByQr(String(qr));
    if (open && !open.code && (open.status === 'waiting' || (open.status === 'approved' && open.personId === personId)))
      return open;
    throw new ApiError(
      410,
      'PAY_ACCESS_EXPIRED',
      'Este QR Code expirou. Atualize a página do portal e escaneie de novo.',
    );
  }
}

function qrOf(secret: string): string {
  return qrPrefix + createHash('sha256').update(secret).digest('base64url').slice(0, 24);
}
