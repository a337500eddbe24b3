import { connectionFailure, failureText } from '../../data/api_failure.ts';
import { type JsonMap, jsonList } from '../../data/json.ts';
import { randomUuid } from '../../data/uuid.ts';
import { tr } from '../../i18n/locale.ts';
import { plainDigits } from '../../i18n/typed_digits.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { outcomeSnackBar } from '../outcome_snack_bar.ts';
import type { SessionController } from '../session_controller.ts';
import { AuthChallenge } from '../sign_in/auth_challenge.ts';
import type { FirebasePhoneTicket } from '../sign_in/firebase_phone_codes.ts';
import { AuthProviders, providerError } from '../sign_in/sign_in_providers.ts';

/** The ways to confirm an identity that this app can go, with their names for the person. */
export const identityMethods = {
  password: 'Senha da conta',
  google: 'Google',
  facebook: 'Facebook',
  email_code: 'Código por e-mail',
  twilio: 'Código por SMS',
  firebase: 'Código por SMS',
} as const;

export type IdentityMethod = keyof typeof identityMethods;

interface SentCode {
  challenge: AuthChallenge;
  /** Only where Firebase sends the SMS. */
  ticket?: FirebasePhoneTicket;
}

/**
 * Deleting the account for good: what it means for this account, the proof of who is asking, and the deletion itself.
 * All of it belongs to the person who opened the page; nothing is applied once somebody else is signed in.
 */
export class AccountDeletion extends Notifier {
  /** What the back-end says about deleting this account; none until it has answered. */
  status: JsonMap | undefined;
  methods: readonly IdentityMethod[] = [];
  method: IdentityMethod | undefined;
  password = '';
  code = '';
  sentCode: SentCode | undefined;
  /** The person ticked that they understand and want it. */
  confirmed = false;
  loading = true;
  busy = false;
  /** Translated; empty when the person broke off a step, which needs no words. */
  error: string | undefined;

  /** Google's or Facebook's word for who this is. */
  private outsideProof: JsonMap | undefined;
  /** One for the whole page: however often it is sent, there is one deletion, and its receipt can be found. */
  private readonly requestId = randomUuid();
  private readonly owner: string | undefined;
  private isOpen = false;

  constructor(
    private readonly session: SessionController,
    private readonly providers: Pick<typeof AuthProviders, 'facebook' | 'sendFirebasePhone'> = AuthProviders,
  ) {
    super();
    this.owner = session.owner;
  }

  /** Loads the options; from now on answers are applied, until the returned function closes the page. */
  open(): () => void {
    this.isOpen = true;
    void this.load();
    return () => {
      this.isOpen = false;
      this.forgetProof();
    };
  }

  /** The person who opened the page is still signed in, in the same session. */
  get belongsToSession(): boolean {
    return this.owner !== undefined && this.owner === this.session.owner;
  }

  get eligible(): boolean {
    return this.status?.eligible === true;
  }

  /** Somebody else's word for who this is has arrived. */
  get confirmedOutside(): boolean {
    return this.outsideProof !== undefined && this.outsideProof.method === this.method;
  }

  get proofReady(): boolean {
    switch (this.method) {
      case 'password':
        return this.password !== '';
      case 'google':
      case 'facebook':
        return this.confirmedOutside;
      case undefined:
        return false;
      default:
        return this.sentCode !== undefined && this.code.trim() !== '';
    }
  }

  async load(): Promise<void> {
    if (!this.isCurrent) return;
    this.loading = true;
    this.error = undefined;
    this.notify();
    try {
      const status = await this.session.api.request('GET', '/me/account-deletion');
      if (!this.isCurrent) return;
      this.status = status;
      this.methods = jsonList(status.methods).filter(isIdentityMethod);
      // A choice that is still offered stands, with everything already proven.
      if (!this.method || !this.methods.includes(this.method)) this.choose(this.methods[0]);
    } catch (error) {
      if (!this.isCurrent) return;
      this.error = failureText(error, tr('Não foi possível consultar a exclusão da conta. Tente novamente.'));
    } finally {
      if (this.isCurrent) {
        this.loading = false;
        this.notify();
      }
    }
  }

  /** What was proven in one way is no proof in another. */
  choose(method: IdentityMethod | undefined): void {
    this.method = method;
    this.forgetProof();
    this.error = undefined;
    this.notify();
  }

  typePassword(text: string): void {
    this.password = text;
    this.notify();
  }

  typeCode(text: string): void {
    this.code = plainDigits(text);
    this.notify();
  }

  confirm(confirmed: boolean): void {
    this.confirmed = confirmed;
    this.notify();
  }

  /** Tells whether a code is on its way. */
  async sendCode(): Promise<boolean> {
    return this.perform(async (method) => {
      const answer = await this.session.api.request('POST', '/me/account-deletion/challenge', { body: { method } });
      const sentCode: SentCode = { challenge: new AuthChallenge(answer) };
      if (method === 'firebase' && this.stillBy(method)) sentCode.ticket = await this.sendSms();
      // Taken only as a whole: "sent" must not be said before the SMS is.
      if (this.stillBy(method)) this.sentCode = sentCode;
    });
  }

  async confirmWithFacebook(): Promise<void> {
    await this.perform(async (method) => {
      const accessToken = await this.providers.facebook();
      if (this.stillBy(method)) this.outsideProof = { method, accessToken };
    });
  }

  confirmWithGoogle(idToken: string): void {
    if (!this.stillBy('google')) return;
    this.outsideProof = { method: 'google', idToken };
    this.error = undefined;
    this.notify();
  }

  googleFailed(error: unknown): void {
    if (!this.isCurrent) return;
    this.error = providerError(error);
    this.notify();
  }

  /** Tells whether the account is deleted; the session then keeps the receipt. */
  async delete(): Promise<boolean> {
    if (!this.confirmed || !this.proofReady) return false;
    const tell = outcomeSnackBar(this.session.api);
    let isDeleted = false;
    await this.perform(async (method) => {
      try {
        const proof = await this.makeProof(method);
        if (!this.stillBy(method)) return;
        isDeleted = (await this.session.deleteAccount(proof, this.requestId)) !== undefined;
        // The session was busy with something else; silence would look like success.
        if (!isDeleted && this.isCurrent) throw connectionFailure('Não foi possível concluir. Tente novamente.');
      } catch (error) {
        this.outsideProof = undefined;
        this.password = '';
        // Whoever has left the page would take silence for a deletion.
        if (!this.isOpen) tell(providerError(error));
        throw error;
      }
    });
    return isDeleted;
  }

  private get isCurrent(): boolean {
    return this.isOpen && this.belongsToSession;
  }

  private stillBy(method: IdentityMethod): boolean {
    return this.isCurrent && this.method === method;
  }

  /** One step at a time. Tells whether it succeeded. */
  private async perform(step: (method: IdentityMethod) => Promise<void>): Promise<boolean> {
    if (!this.isCurrent || this.busy || !this.method) return false;
    this.busy = true;
    this.error = undefined;
    this.notify();
    try {
      await step(this.method);
      return this.isCurrent;
    } catch (error) {
      if (this.isCurrent) this.error = providerError(error);
      return false;
    } finally {
      this.busy = false;
      if (this.isOpen) this.notify();
    }
  }

  private sendSms(): Promise<FirebasePhoneTicket> {
    const phone = this.session.user?.phone;
    if (!phone) throw connectionFailure('Não há telefone confirmado disponível para esta verificação.');
    return this.providers.sendFirebasePhone(this.session.authOptions, phone);
  }

  private async makeProof(method: IdentityMethod): Promise<JsonMap> {
    if (method === 'password') return { method, password: this.password };
    if (method === 'google' || method === 'facebook') return { ...this.outsideProof };
    const { challenge, ticket } = this.sentCode ?? {};
    if (!challenge || challenge.expiresAt.getTime() <= Date.now()) {
      throw connectionFailure('O código expirou. Solicite um novo código.');
    }
    const { challengeId } = challenge;
    const code = this.code.trim();
    if (method !== 'firebase') return { method, challengeId, code };
    if (!ticket) throw connectionFailure('Solicite um novo código para continuar.');
    return { method, challengeId, idToken: await ticket.confirm(code) };
  }

  private forgetProof(): void {
    this.outsideProof = undefined;
    this.sentCode = undefined;
    this.code = '';
    this.password = '';
  }
}

function isIdentityMethod(value: unknown): value is IdentityMethod {
  return typeof value === 'string' && Object.hasOwn(identityMethods, value);
}
