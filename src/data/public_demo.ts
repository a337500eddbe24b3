import { readDate } from './instant.ts';
import { isJsonMap, type JsonMap } from './json.ts';

const flagNames = [
  'passwordEnabled',
  'registrationEnabled',
  'emailVerificationRequired',
  'emailRegistrationReady',
  'passwordRecoveryEnabled',
  'googleEnabled',
] as const;

export type DemoFlag = (typeof flagNames)[number];

function integerBetween(value: unknown, min: number, max: number): number {
  return Number.isInteger(value) && (value as number) >= min && (value as number) <= max ? (value as number) : 0;
}

function textBetween(value: unknown, min: number, max: number): string | undefined {
  return typeof value === 'string' && value.length >= min && value.length <= max ? value : undefined;
}

/** The value of a key or, if it has none, of another key in a nested object. */
function valueOrNested(json: JsonMap, key: string, parent: string, nestedKey: string): unknown {
  const nested = json[parent];
  return json[key] ?? (isJsonMap(nested) ? nested[nestedKey] : undefined);
}

/** A shared account of the public demonstration. Its credentials are only sent to sign in, and never stored. */
export interface DemoPersona {
  readonly id: string;
  readonly displayName: string;
  readonly email: string;
  readonly password: string;
}

function readPersona(value: unknown): DemoPersona[] {
  if (!isJsonMap(value) || !isJsonMap(value.credentials)) return [];
  const id = textBetween(value.id, 1, 100);
  const displayName = textBetween(value.displayName, 0, 100);
  const email = textBetween(value.credentials.email, 0, 254);
  const password = textBetween(value.credentials.password, 1, 256);
  if (id === undefined || displayName === undefined || email === undefined || password === undefined) return [];
  return [{ id, displayName, email, password }];
}

const maxPersonas = 10;

/** The settings of the public demonstration: those offered to everybody, or those of the current session. */
export class PublicDemo {
  readonly enabled: boolean = false;
  /** The longest duration of a live; 0 if unknown. */
  readonly maxLiveSeconds: number = 0;
  readonly personas: readonly DemoPersona[] = [];
  readonly expiresAt: Date | undefined;
  readonly visitId: string | undefined;
  readonly auth: Readonly<Partial<Record<DemoFlag, boolean>>> = {};
  /** "registered": an account created during the demonstration. "persona": a shared one. */
  readonly accountType: 'registered' | 'persona' | undefined;
  readonly balanceMode: string | undefined;
  readonly profileReadOnly: boolean = true;
  /** The diamonds of a new account, in decimal digits. */
  readonly initialDiamonds: string | undefined;
  /** A new account is deleted after this many hours; 0 if unknown. */
  readonly accountHours: number = 0;

  private constructor(fields: Partial<PublicDemo>) {
    Object.assign(this, fields);
  }

  static readonly disabled = new PublicDemo({});

  /** Never throws. Returns `disabled` for anything but an enabled demonstration. */
  static fromJson(json: unknown): PublicDemo {
    if (!isJsonMap(json) || json.enabled !== true) return PublicDemo.disabled;
    const auth = isJsonMap(json.auth) ? json.auth : {};
    const diamonds = valueOrNested(json, 'initialDiamonds', 'registeredAccount', 'initialDiamonds');
    return new PublicDemo({
      enabled: true,
      maxLiveSeconds: integerBetween(valueOrNested(json, 'maxLiveSeconds', 'limits', 'liveSeconds'), 1, 86_400),
      personas: Array.isArray(json.personas) ? json.personas.slice(0, maxPersonas).flatMap(readPersona) : [],
      expiresAt: readDate(json.expiresAt),
      visitId: textBetween(json.visitId, 0, Infinity),
      auth: Object.fromEntries(flagNames.map((name) => [name, auth[name] === true])),
      accountType: json.accountType === 'registered' ? 'registered' : 'persona',
      balanceMode: textBetween(json.balanceMode, 0, Infinity),
      profileReadOnly: json.profileReadOnly !== false,
      initialDiamonds: typeof diamonds === 'string' && /^[0-9]{1,16}$/.test(diamonds) ? diamonds : undefined,
      accountHours: integerBetween(
        valueOrNested(json, 'accountHours', 'registeredAccount', 'expiresAfterHours'),
        1,
        720,
      ),
    });
  }

  get emailRegistrationAvailable(): boolean {
    return this.auth.registrationEnabled === true && this.auth.emailRegistrationReady === true;
  }

  /** Only an account created during the demonstration may set its name and photo, and only once. */
  get canCompleteProfile(): boolean {
    return this.enabled && this.accountType === 'registered' && !this.profileReadOnly;
  }

  get ownAccountsEnabled(): boolean {
    return this.auth.passwordEnabled === true || this.auth.googleEnabled === true;
  }

  profileCompleted(): PublicDemo {
    return new PublicDemo({ ...this, profileReadOnly: true });
  }
}
