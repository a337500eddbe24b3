import { isJsonMap, type JsonMap, requiredMap, textOrNothing } from '../../data/json.ts';
import { lookUp } from '../../data/look_up.ts';

/** The ways to sign in that the back-end offers. */
export class AuthOptions {
  readonly passwordEnabled: boolean;
  readonly registrationEnabled: boolean;
  readonly emailVerificationRequired: boolean;
  readonly passwordRecoveryEnabled: boolean;
  readonly guestEnabled: boolean;
  readonly facebookEnabled: boolean;
  /** "none", "firebase", or the name of the provider that the back-end uses. */
  readonly smsProvider: string;
  readonly providers: JsonMap;

  private constructor(json: JsonMap) {
    this.passwordEnabled = json.passwordEnabled === true;
    this.registrationEnabled = json.registrationEnabled === true;
    this.emailVerificationRequired = json.emailVerificationRequired === true;
    this.passwordRecoveryEnabled = json.passwordRecoveryEnabled === true;
    this.guestEnabled = json.guestEnabled === true;
    this.facebookEnabled = json.facebookEnabled === true;
    this.smsProvider = textOrNothing(json.smsProvider, 'smsProvider') ?? 'none';
    this.providers = isJsonMap(json.providers) ? { ...json.providers } : {};
  }

  /** The defaults until the back-end has responded. */
  static readonly initial = new AuthOptions({ passwordEnabled: true, registrationEnabled: true });

  static fromJson(value: unknown): AuthOptions {
    return new AuthOptions(requiredMap(value, 'options'));
  }

  /** Returns the settings of a provider such as "google" or "firebase"; empty if there are none. */
  provider(name: string): JsonMap {
    const settings = lookUp(this.providers, name);
    return isJsonMap(settings) ? { ...settings } : {};
  }

  get hasLogin(): boolean {
    return this.passwordEnabled || this.facebookEnabled || this.smsProvider !== 'none';
  }
}
