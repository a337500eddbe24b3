import type { JsonMap } from '../../data/json.ts';
import { digitsIn } from '../../i18n/typed_digits.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import type { Drafts } from '../drafts.ts';
import type { SessionController } from '../session_controller.ts';
import { AuthChallenge } from './auth_challenge.ts';
import { codeLength, fieldError, maxPhoneLength } from './field_rules.ts';
import type { FirebasePhoneTicket } from './firebase_phone_codes.ts';
import { countries, internationalNumber } from './phone_numbers.ts';
import { AuthProviders, providerError } from './sign_in_providers.ts';
import { type AuthField, type AuthStep, type AuthValues, isCodeStep, stepFields } from './step_texts.ts';

const maxRetrySeconds = 600;
const form = 'signIn';

/**
 * The steps of signing in: password, registration, recovery and phone. After an error the fields keep their text.
 * `SessionController` opens the session, which closes the sign-in page. A step that waits for a code is saved as a
 * draft, because phones may reload the page while the user looks up the code in another app.
 */
export class SignInFlow extends Notifier {
  step: AuthStep = 'login';
  busy = false;
  /** A source text, or the text of an API error. */
  message: string | undefined;
  /** The message reports a success. */
  confirmation = false;
  values: AuthValues = { email: '', phone: '', code: '', password: '' };
  /** Source texts of the errors from the last attempt to submit. */
  errors: Partial<Record<AuthField, string>> = {};
  countryCode: string = countries[0].code;
  challenge: AuthChallenge | undefined;

  private ticket: FirebasePhoneTicket | undefined;
  private tick: ReturnType<typeof setInterval> | undefined;
  private isOpen = false;

  constructor(
    private readonly session: SessionController,
    private readonly drafts: Drafts,
    private readonly providers: Pick<typeof AuthProviders, 'sendFirebasePhone'> = AuthProviders,
  ) {
    super();
    this.restore();
  }

  /** Updates the page every second while a code is awaited. Returns a function that ends this. */
  open(): () => void {
    this.isOpen = true;
    if (this.challenge) this.startTick();
    return () => {
      this.isOpen = false;
      this.stopTick();
    };
  }

  get expired(): boolean {
    return this.challenge !== undefined && Date.now() > this.challenge.expiresAt.getTime();
  }

  /** Waits for a code from Firebase, whose ticket can't be saved as a draft. */
  get holdsTicket(): boolean {
    return this.ticket !== undefined;
  }

  /** Seconds until another code may be requested. */
  get retrySeconds(): number {
    if (!this.challenge) return 0;
    // Rounds down a full second too, so that the first number shown doesn't depend on a few milliseconds.
    const seconds = Math.floor((this.challenge.retryAt.getTime() - Date.now() - 1) / 1000);
    return Math.min(Math.max(seconds, 0), maxRetrySeconds);
  }

  get fullPhone(): string {
    return internationalNumber(this.countryCode, this.values.phone);
  }

  type(field: AuthField, text: string): void {
    let value = text;
    if (field === 'phone') value = this.nationalNumber(text).slice(0, maxPhoneLength);
    if (field === 'code') value = digitsIn(text).slice(0, codeLength);
    this.values = { ...this.values, [field]: value };
    this.errors = { ...this.errors, [field]: undefined };
    this.notify();
  }

  chooseCountry(code: string): void {
    this.countryCode = code;
    this.notify();
  }

  move(step: AuthStep): void {
    if (this.busy) return;
    if (this.session.api.demoOptions.enabled && (step === 'phone' || step === 'phoneCode')) return;
    this.session.clearMessage();
    this.forgetChallenge();
    this.errors = {};
    this.values = { ...this.values, code: '' };
    this.arrive(step);
    this.keepStep();
    this.notify();
  }

  /** Submits the step. Returns the first invalid field, if any. */
  submit(): AuthField | undefined {
    if (this.busy) return undefined;
    if (isCodeStep(this.step) && this.expired) {
      this.showMessage('Seu código expirou. Solicite um novo para continuar.');
      this.notify();
      return undefined;
    }
    const fields = stepFields(this.step, this.session.authOptions);
    this.errors = Object.fromEntries(fields.map((field) => [field, fieldError(field, this.values, this.fullPhone)]));
    const wrong = fields.find((field) => this.errors[field]);
    if (wrong) this.notify();
    else void this.perform(() => this.send());
    return wrong;
  }

  async resend(): Promise<void> {
    if (this.expired) {
      // The challenge has expired, so the flow returns to the step that requests a new one.
      if (this.step === 'emailCode') this.move('register');
      if (this.step === 'reset') this.move('forgot');
      if (this.step === 'phoneCode') this.move('phone');
      return;
    }
    if (this.retrySeconds > 0) return;
    await this.perform(async () => {
      if (this.step === 'phoneCode') return this.startPhone();
      const response =
        this.step === 'emailCode'
          ? await this.session.api.authAction('email/resend', { challengeId: this.challengeId })
          : await this.session.api.authAction('password/forgot', { email: this.email });
      this.keepChallenge(response);
      this.values = { ...this.values, code: '' };
      this.showMessage('Solicitação enviada. Confira sua caixa de entrada e a pasta de spam.', { confirmation: true });
    });
  }

  private async perform(action: () => Promise<void>): Promise<void> {
    if (this.busy) return;
    this.busy = true;
    this.showMessage(undefined);
    this.notify();
    try {
      await action();
    } catch (error) {
      const text = providerError(error);
      if (text) this.showMessage(text);
    } finally {
      this.busy = false;
      this.keepStep();
      if (this.isOpen) this.notify();
    }
  }

  private send(): Promise<void> {
    switch (this.step) {
      case 'login':
        return this.enter('login', { email: this.email, password: this.values.password });
      case 'register':
        return this.register();
      case 'emailCode':
        return this.enter('email/verify', { challengeId: this.challengeId, code: this.values.code });
      case 'phone':
        return this.startPhone();
      case 'phoneCode':
        return this.confirmPhone();
      case 'forgot':
        return this.startRecovery();
      case 'reset':
        return this.finishRecovery();
    }
  }

  private async enter(action: string, body: JsonMap): Promise<void> {
    await this.session.authenticateAction(action, body);
  }

  private async register(): Promise<void> {
    const { password } = this.values;
    const response = await this.session.authenticateAction('register', { email: this.email, password });
    if ((response.challengeId ?? null) === null) return;
    this.keepChallenge(response);
    this.values = { ...this.values, password: '' };
    this.arrive('emailCode');
  }

  private async startPhone(): Promise<void> {
    const { api, authOptions } = this.session;
    if (api.demoOptions.enabled) return;
    const phone = this.fullPhone;
    const response = await api.authAction('phone/start', { phone });
    this.keepChallenge(response);
    if (authOptions.smsProvider === 'firebase') {
      if (!this.isOpen) return;
      const ticket = await this.providers.sendFirebasePhone(authOptions, phone);
      if (!this.isOpen) return;
      this.ticket = ticket;
    }
    this.values = { ...this.values, code: '' };
    this.arrive('phoneCode');
  }

  private async confirmPhone(): Promise<void> {
    const { challengeId } = this;
    const { code } = this.values;
    if (!this.ticket) return this.enter('phone/verify', { challengeId, code });
    const idToken = await this.ticket.confirm(code);
    return this.enter('social', { provider: 'firebase', challengeId, idToken });
  }

  private async startRecovery(): Promise<void> {
    const response = await this.session.api.authAction('password/forgot', { email: this.email });
    this.keepChallenge(response);
    this.values = { ...this.values, password: '' };
    this.arrive('reset');
    this.showMessage('Se este e-mail estiver cadastrado, você receberá as instruções para continuar.', {
      confirmation: true,
    });
  }

  private async finishRecovery(): Promise<void> {
    const { code, password } = this.values;
    await this.session.api.authAction('password/reset', { challengeId: this.challengeId, code, password });
    this.forgetChallenge();
    this.values = { ...this.values, password: '', code: '' };
    this.arrive('login');
    this.showMessage('Senha atualizada. Entre com sua nova senha.', { confirmation: true });
  }

  private arrive(step: AuthStep): void {
    this.step = step;
    this.showMessage(undefined);
  }

  private showMessage(message: string | undefined, { confirmation = false } = {}): void {
    this.message = message;
    this.confirmation = confirmation;
  }

  private get email(): string {
    return this.values.email.trim();
  }

  private get challengeId(): string | undefined {
    return this.challenge?.challengeId;
  }

  private keepChallenge(response: JsonMap): void {
    this.challenge = new AuthChallenge(response);
    this.startTick();
  }

  private startTick(): void {
    this.stopTick();
    if (!this.isOpen) return;
    this.tick = setInterval(() => this.notify(), 1000);
  }

  /**
   * Saves the step as a draft while it waits for a code. A Firebase ticket can't be serialised, so its step isn't
   * saved.
   */
  private keepStep(): void {
    const { step, countryCode, challenge, ticket } = this;
    const { email, phone } = this.values;
    if (challenge && isCodeStep(step) && !ticket && !this.session.user) {
      this.drafts.write(form, { step, countryCode, email, phone, challenge: JSON.stringify(challenge) });
    } else if (this.drafts.read(form)) this.drafts.delete(form);
  }

  private restore(): void {
    const { step, countryCode = '', email = '', phone = '', challenge } = this.drafts.read(form) ?? {};
    if (challenge === undefined) return;
    const { expiresAt, retryAt, ...sent } = JSON.parse(challenge);
    this.challenge = { ...sent, expiresAt: new Date(expiresAt), retryAt: new Date(retryAt) };
    if (this.expired) this.challenge = undefined;
    else Object.assign(this, { step, countryCode, values: { ...this.values, email, phone } });
  }

  private forgetChallenge(): void {
    this.stopTick();
    this.challenge = undefined;
    this.ticket = undefined;
  }

  private stopTick(): void {
    clearInterval(this.tick);
    this.tick = undefined;
  }

  /**
   * Takes the country from a number that begins with “+”. If the country isn't in the list, the number keeps its “+”.
   */
  private nationalNumber(text: string): string {
    const digits = digitsIn(text);
    // Browsers may fill in a Brazilian number with its country code, but without “+”. Without the code it has 11 digits.
    const isBrazilian = /^55\d{11}$/.test(digits);
    if (!text.trim().startsWith('+') && !isBrazilian) return digits;
    const country = countries.find(({ code }) => `+${digits}`.startsWith(code));
    if (!country) return `+${digits}`;
    this.countryCode = country.code;
    return digits.slice(country.code.length - 1);
  }
}
