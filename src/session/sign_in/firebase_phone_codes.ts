import { type FirebaseApp, getApps, initializeApp } from '@firebase/app';
import {
  type Auth,
  getAuth,
  initializeAuth,
  inMemoryPersistence,
  PhoneAuthProvider,
  RecaptchaVerifier,
  signInWithCredential,
  signOut,
} from '@firebase/auth';
import { connectionFailure } from '../../data/api_failure.ts';
import { type JsonMap, requiredText } from '../../data/json.ts';
import { TimeoutError, withTimeout } from '../../device/timeout.ts';
import { OrvikLocale } from '../../i18n/locale.ts';
import { configurationChanged, settingText } from './sign_in_providers.ts';

// Load this module on demand: the Firebase package is larger than the sign-in page.

const appName = 'orvik-auth';
/** Leaves time for the captcha that may appear before the SMS is sent. */
const smsTimeout = 100_000;

/** Returns the authentication of Firebase. Its application is created once per page load. */
export function phoneAuth(settings: JsonMap, appId: string): Auth {
  const made: FirebaseApp | undefined = getApps().find((app) => app.name === appName);
  const app =
    made ??
    initializeApp(
      {
        apiKey: requiredText(settings, 'apiKey'),
        appId,
        messagingSenderId: requiredText(settings, 'messagingSenderId'),
        projectId: requiredText(settings, 'projectId'),
        authDomain: settingText(settings.authDomain),
        storageBucket: settingText(settings.storageBucket),
      },
      appName,
    );
  if (app.options.projectId !== settings.projectId || app.options.appId !== appId) throw configurationChanged();
  // Nothing is stored, because the Firebase session is only needed until its token is sent to the back-end.
  const auth = made ? getAuth(app) : initializeAuth(app, { persistence: inMemoryPersistence });
  // The language of the SMS.
  auth.languageCode = OrvikLocale.instance.code;
  return auth;
}

/** A phone number to which Firebase has sent a code. */
export class FirebasePhoneTicket {
  constructor(
    private readonly auth: Auth,
    readonly verificationId: string,
  ) {}

  /** Returns the ID token that proves the number. */
  async confirm(code: string): Promise<string> {
    try {
      const credential = PhoneAuthProvider.credential(this.verificationId, code);
      const { user } = await signInWithCredential(this.auth, credential);
      const token = await user.getIdToken();
      if (!token) throw connectionFailure('Não foi possível confirmar este número.');
      return token;
    } finally {
      await signOut(this.auth);
    }
  }
}

export async function sendPhoneCode(auth: Auth, phone: string): Promise<FirebasePhoneTicket> {
  const place = document.createElement('div');
  document.body.append(place);
  const humanCheck = new RecaptchaVerifier(auth, place, { size: 'invisible' });
  try {
    const sending = new PhoneAuthProvider(auth).verifyPhoneNumber(phone, humanCheck);
    return new FirebasePhoneTicket(auth, await withTimeout(sending, smsTimeout));
  } catch (error) {
    if (!(error instanceof TimeoutError)) throw error;
    throw connectionFailure('O envio do SMS demorou mais que o esperado. Tente novamente.');
  } finally {
    humanCheck.clear();
    place.remove();
  }
}
