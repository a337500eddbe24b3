import { ApiError } from '../http/router.ts';
import type { Service } from '../service.ts';

export interface SignInOptions {
  passwordEnabled: boolean;
  registrationEnabled: boolean;
  emailVerificationRequired: boolean;
  passwordRecoveryEnabled: boolean;
  guestEnabled: boolean;
  facebookEnabled: boolean;
  /** `local`: the back-end sends and checks the codes itself. */
  smsProvider: string;
  providers: Record<string, unknown>;
}

/** The enabled ways to sign in. `/dev/options` changes them at runtime. */
export function setUpSignInOptions(service: Service): SignInOptions {
  const options: SignInOptions = {
    passwordEnabled: true,
    registrationEnabled: true,
    emailVerificationRequired: false,
    passwordRecoveryEnabled: true,
    guestEnabled: true,
    facebookEnabled: false,
    smsProvider: 'local',
    providers: {},
  };
  service.dev.on('POST', '/dev/options', 'changes the sign-in options: any fields of GET /auth/options', ({ body }) =>
    Object.assign(options, body),
  );
  return options;
}

export function requireEnabled(enabled: boolean): void {
  if (!enabled) throw new ApiError(403, 'SIGN_IN_DISABLED', 'Esta forma de acesso não está disponível agora.');
}
