import { connectionFailure } from '../../data/api_failure.ts';
import { type JsonMap, jsonList } from '../../data/json.ts';
import { ServerState } from '../../data/server_state.ts';
import { randomUuid } from '../../data/uuid.ts';
import { plainDigits } from '../../i18n/typed_digits.ts';
import { outcomeSnackBar } from '../outcome_snack_bar.ts';
import type { SessionController } from '../session_controller.ts';
import { AuthChallenge } from '../sign_in/auth_challenge.ts';
import type { FirebasePhoneTicket } from '../sign_in/firebase_phone_codes.ts';
import { AuthProviders, providerError } from '../sign_in/sign_in_providers.ts';

/** The supported ways to confirm an identity, with their labels. */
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
  /** Set when Firebase sends the SMS. */
  ticket?: FirebasePhoneTicket;
}

/**
 * Deletes the account: loads the conditions, collects the proof of identity, and sends the request. Responses are
 * ignored once another session has begun.
 */
export class AccountDeletion extends ServerState<JsonMap> {
  methods: readonly IdentityMethod[] = [];
  method: IdentityMethod | undefined;
  password = '';
  code = '';
  sentCode: SentCode | undefined;
  /** The user has ticked the confirmation box. */
  confirmed = false;
  override loading = true;
  busy = false;

  /** The token from Google or Facebook that proves the identity. */
  private outsideProof: JsonMap | undefined;
  /** The same for all attempts from this page, so that the back-end deletes once and the receipt can be found. */
  private readonly requestId = randomUuid();
  private isOpen = false;

  constructor(
    private readonly session: SessionController,
    private readonly providers: Pick<typeof AuthProviders, 'facebook' | 'sendFirebasePhone'> = AuthProviders,
  ) {
    super(session.api, connectionFailure('Não foi possível consultar a exclusão da conta. Tente novamente.'));
  }

  /** Loads the options. Responses are applied until the returned function is called. */
  open(): () => void {
    this.isOpen = true;
    void this.load();
    return () => {
      this.isOpen = false;
      this.cancelLoad();
      this.forgetProof();
    };
  }

  /** Whether the session in which the page was opened is still active. */
  get belongsToSession(): boolean {
    return this.session.owner !== undefined && this.isSameSession();
  }

  /** The back-end's conditions for deleting this account; `undefined` until they are loaded. */
  get status(): JsonMap | undefined {
    return this.value;
  }

  get eligible(): boolean {
    return this.status?.eligible === true;
  }

  /** Whether Google or Facebook has confirmed the identity. */
  get isConfirmedOutside(): boolean {
    return this.outsideProof !== undefined && this.outsideProof.method === this.method;
  }

  get proofReady(): boolean {
    switch (this.method) {
      case 'password':
        return this.password !== '';
      case 'google':
      case 'facebook':
        return this.isConfirmedOutside;
      case undefined:
        return false;
      default:
        return this.sentCode !== undefined && this.code.trim() !== '';
    }
  }

  protected read(): Promise<JsonMap> {
    return this.api.request('GET', '/me/account-deletion');
  }

  override accept(status: JsonMap): void {
    this.methods = jsonList(status.methods).filter(isIdentityMethod);
    // Keeps the chosen method and its proof if the method is still offered.
    if (!this.method || !this.methods.includes(this.method)) this.choose(this.methods[0]);
    super.accept(status);
  }

  /** Deletes the proof, because each method needs its own. */
  choose(method: IdentityMethod | undefined): void {
    this.method = method;
    this.forgetProof();
    this.failure = undefined;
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

  /** Returns whether a code was sent. */
  async sendCode(): Promise<boolean> {
    return this.perform(async (method) => {
      const response = await this.api.request('POST', '/me/account-deletion/challenge', { body: { method } });
      const sentCode: SentCode = { challenge: new AuthChallenge(response) };
      if (method === 'firebase' && this.stillBy(method)) sentCode.ticket = await this.sendSms();
      // Set after the SMS was sent, because the page shows "sent" as soon as `sentCode` is set.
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
    this.failure = undefined;
    this.notify();
  }

  googleFailed(error: unknown): void {
    if (!this.isCurrent) return;
    this.failure = connectionFailure(providerError(error));
    this.notify();
  }

  /** Returns whether the account was deleted. The session then has the receipt. */
  async delete(): Promise<boolean> {
    if (!this.confirmed || !this.proofReady) return false;
    const showOutcome = outcomeSnackBar(this.api, this);
    let isDeleted = false;
    await this.perform(async (method) => {
      try {
        const proof = await this.makeProof(method);
        if (!this.stillBy(method)) return;
        isDeleted = (await this.session.deleteAccount(proof, this.requestId)) !== undefined;
        // The session was busy with another action. Without an error, the user would believe that the account is
        // deleted.
        if (!isDeleted && this.belongsToSession) throw connectionFailure('Não foi possível concluir. Tente novamente.');
      } catch (error) {
        this.outsideProof = undefined;
        this.password = '';
        // Also shown if the page is closed or covered, because the user would believe that the account is deleted.
        showOutcome(providerError(error));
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

  /** Runs a step unless another one is running. Returns whether it succeeded. */
  private async perform(step: (method: IdentityMethod) => Promise<void>): Promise<boolean> {
    if (!this.isCurrent || this.busy || !this.method) return false;
    this.busy = true;
    this.failure = undefined;
    this.notify();
    try {
      await step(this.method);
      return this.isCurrent;
    } catch (error) {
      if (this.isCurrent) this.failure = connectionFailure(providerError(error));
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
