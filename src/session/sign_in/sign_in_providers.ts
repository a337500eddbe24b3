import { ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import { lookUp } from '../../data/look_up.ts';
import { DeviceMethodMissing } from '../../device/device_channel.ts';
import { tr } from '../../i18n/locale.ts';
import type { AuthOptions } from './auth_options.ts';
import type { FirebasePhoneTicket } from './firebase_phone_codes.ts';
import { BrowserGoogleIdentity, type GoogleIdentity, GoogleSignInError } from './google_identity.ts';

/** These services can be initialised only once per page load. Changed settings need a reload. */
export function configurationChanged(): ApiFailure {
  return connectionFailure('A configuração de acesso mudou. Feche e abra o Orvik para continuar.');
}

export function settingText(value: unknown): string | undefined {
  return typeof value === 'string' && value.trim() ? value.trim() : undefined;
}

/** Identity providers outside of the back-end. Each returns a token that the back-end verifies. */
export class SignInProviders {
  private googleSetup: { clientId: string | undefined; ready: Promise<void> } | undefined;

  constructor(private readonly googleIdentity: GoogleIdentity = new BrowserGoogleIdentity()) {}

  async initializeGoogle(options: AuthOptions): Promise<void> {
    const settings = options.provider('google');
    const clientId = settingText(settings.serverClientId) ?? settingText(settings.clientId);
    if (this.googleSetup && this.googleSetup.clientId !== clientId) throw configurationChanged();
    this.googleSetup ??= { clientId, ready: this.googleIdentity.initialize(clientId) };
    const setup = this.googleSetup;
    try {
      await setup.ready;
    } catch (error) {
      if (this.googleSetup === setup) this.googleSetup = undefined;
      throw error;
    }
  }

  /** Returns the ID token of the Google account that the user chooses. */
  async google(options: AuthOptions): Promise<string> {
    await this.initializeGoogle(options);
    await this.googleIdentity.signOut();
    return this.googleIdentity.authenticate();
  }

  /** Sends a code by SMS through Firebase. `phone` is the full number ("+" and digits). */
  async sendFirebasePhone(options: AuthOptions, phone: string): Promise<FirebasePhoneTicket> {
    const settings = options.provider('firebase');
    const appId = settingText(settings.androidAppId) ?? settingText(settings.appId);
    if (!appId) {
      throw connectionFailure(
        'O acesso por SMS ainda não está disponível nesta versão. Escolha outra forma de entrar.',
      );
    }
    const { phoneAuth, sendPhoneCode } = await import('./firebase_phone_codes.ts');
    return sendPhoneCode(phoneAuth(settings, appId), phone);
  }

  async facebook(): Promise<string> {
    throw connectionFailure('O acesso pelo Facebook ainda não está disponível nesta versão.');
  }
}

export const AuthProviders = new SignInProviders();

const firebaseTexts: Record<string, string> = {
  'invalid-verification-code': 'O código não confere. Confira o SMS e tente novamente.',
  'session-expired': 'O código expirou. Solicite um novo SMS.',
  'code-expired': 'O código expirou. Solicite um novo SMS.',
  'invalid-phone-number': 'Confira o número e o código do país.',
  'too-many-requests': 'Muitas tentativas. Aguarde um pouco antes de tentar novamente.',
  'quota-exceeded': 'Muitas tentativas. Aguarde um pouco antes de tentar novamente.',
  'network-request-failed': 'Confira sua conexão e tente novamente.',
};

/** Checks the code instead of the class, so that the Firebase package isn't loaded for it. */
function firebaseAuthCode(error: unknown): string | undefined {
  const code = error instanceof Error && 'code' in error ? error.code : undefined;
  return typeof code === 'string' && code.startsWith('auth/') ? code.slice('auth/'.length) : undefined;
}

/** Returns the message for an error during signing in; empty if the user has cancelled. */
export function providerError(error: unknown): string {
  if (error instanceof ApiFailure) return error.message;
  if (error instanceof GoogleSignInError) {
    if (error.code === 'canceled') return '';
    return tr('Não foi possível entrar pelo Google. Verifique sua conexão ou escolha outra forma de entrar.');
  }
  const code = firebaseAuthCode(error);
  if (code !== undefined) {
    return tr(lookUp(firebaseTexts, code) ?? 'O acesso por SMS não está disponível agora. Tente novamente mais tarde.');
  }
  if (error instanceof DeviceMethodMissing) {
    return tr('Não foi possível abrir esta forma de acesso. Tente novamente ou escolha outra opção.');
  }
  return tr('Não foi possível concluir. Tente novamente.');
}
