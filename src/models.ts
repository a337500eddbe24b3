import { readDate } from './data/instant.ts';
import { isJsonMap, type JsonMap, requiredText, textOrNothing } from './data/json.ts';
import { tr } from './i18n/locale.ts';
import { rankingNoticeBody, rankingNoticeTitle } from './rankings/ranking_notice.ts';

/**
 * What the back-end hands out about people, sign-in, agencies and notices. A required field that is missing or of
 * another kind makes the reading fail with a TypeError: half a user is worse than none.
 */

function jsonObject(value: unknown, name: string): JsonMap {
  if (!isJsonMap(value)) throw new TypeError(`${name} must be an object`);
  return value;
}

export interface OrvikUserFields {
  id: string;
  /** The id that people see. */
  publicId: string;
  displayName: string;
  email: string;
  profileCompleted: boolean;
  avatarUrl: string | undefined;
  phone: string | undefined;
}

export class OrvikUser implements OrvikUserFields {
  readonly id: string;
  readonly publicId: string;
  readonly displayName: string;
  readonly email: string;
  readonly profileCompleted: boolean;
  readonly avatarUrl: string | undefined;
  readonly phone: string | undefined;

  constructor(fields: OrvikUserFields) {
    this.id = fields.id;
    this.publicId = fields.publicId;
    this.displayName = fields.displayName;
    this.email = fields.email;
    this.profileCompleted = fields.profileCompleted;
    this.avatarUrl = fields.avatarUrl;
    this.phone = fields.phone;
  }

  static fromJson(value: unknown): OrvikUser {
    const json = jsonObject(value, 'user');
    requiredText(json, 'role');
    const completed = json.profileCompleted ?? true;
    if (typeof completed !== 'boolean') throw new TypeError('profileCompleted must be true or false');
    return new OrvikUser({
      id: requiredText(json, 'id'),
      publicId: requiredText(json, 'publicId'),
      displayName: requiredText(json, 'displayName'),
      email: textOrNothing(json.email, 'email') ?? '',
      profileCompleted: completed,
      avatarUrl: textOrNothing(json.avatarUrl, 'avatarUrl'),
      phone: textOrNothing(json.phone, 'phone'),
    });
  }

  get initials(): string {
    return initialsOf(this.displayName);
  }
}

/** The first letters of the first two words of a name. */
export function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/u).slice(0, 2);
  return words
    .map((word) => [...word][0] ?? '')
    .join('')
    .toUpperCase();
}

/** The ways in that the back-end offers. */
export class AuthOptions {
  readonly passwordEnabled: boolean;
  readonly registrationEnabled: boolean;
  readonly emailVerificationRequired: boolean;
  readonly passwordRecoveryEnabled: boolean;
  readonly guestEnabled: boolean;
  readonly facebookEnabled: boolean;
  /** "none", "firebase", or the name of a provider that the back-end itself speaks to. */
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

  /** What is assumed until the back-end has answered. */
  static readonly initial = new AuthOptions({ passwordEnabled: true, registrationEnabled: true });

  static fromJson(value: unknown): AuthOptions {
    return new AuthOptions(jsonObject(value, 'options'));
  }

  /** The settings of one provider, such as "google" or "firebase"; empty when there are none. */
  provider(name: string): JsonMap {
    const settings = Object.hasOwn(this.providers, name) ? this.providers[name] : undefined;
    return isJsonMap(settings) ? { ...settings } : {};
  }

  get hasLogin(): boolean {
    return this.passwordEnabled || this.facebookEnabled || this.smsProvider !== 'none';
  }
}

function secondsFromNow(value: unknown, name: string, usual: number): Date {
  const seconds = value ?? usual;
  if (typeof seconds !== 'number') throw new TypeError(`${name} must be a number`);
  return new Date(Date.now() + Math.trunc(seconds) * 1000);
}

/** A code was sent and is to be typed in. Times are by the device's clock. */
export class AuthChallenge {
  readonly challengeId: string;
  /** Where the code went, partly hidden; may be empty. */
  readonly maskedDestination: string;
  readonly expiresAt: Date;
  /** From when on another code may be asked for. */
  readonly retryAt: Date;

  constructor(json: JsonMap) {
    this.challengeId = requiredText(json, 'challengeId');
    this.maskedDestination = textOrNothing(json.maskedDestination, 'maskedDestination') ?? '';
    this.expiresAt = secondsFromNow(json.expiresIn, 'expiresIn', 600);
    this.retryAt = secondsFromNow(json.retryAfter, 'retryAfter', 60);
  }
}

const applicationLabels: Record<string, string> = {
  pending: 'Em análise',
  approved: 'Agência aprovada',
  changes_requested: 'Ajustes solicitados',
  rejected: 'Não aprovada',
  cancelled: 'Solicitação cancelada',
};

/** The person's own application to run an agency. */
export class AgencyApplication {
  constructor(readonly json: JsonMap) {}

  get status(): string {
    return requiredText(this.json, 'status');
  }

  get kind(): string {
    return requiredText(this.json, 'kind');
  }

  get name(): string {
    return requiredText(this.json, 'name');
  }

  get version(): number {
    const version = this.json.version ?? 1;
    if (!Number.isInteger(version)) throw new TypeError('version must be a whole number');
    return version as number;
  }

  get reviewReason(): string {
    return textOrNothing(this.json.reviewReason, 'reviewReason') ?? '';
  }

  get createdAt(): Date | undefined {
    return readDate(this.json.createdAt);
  }

  get canSubmit(): boolean {
    return ['changes_requested', 'rejected', 'cancelled'].includes(this.status);
  }

  get statusLabel(): string {
    const { status } = this;
    return tr(Object.hasOwn(applicationLabels, status) ? applicationLabels[status]! : 'Acompanhamento');
  }
}

/** One notification. */
export class OrvikNotice {
  constructor(readonly json: JsonMap) {}

  get id(): string {
    return requiredText(this.json, 'id');
  }

  get isRead(): boolean {
    return (this.json.readAt ?? null) !== null;
  }

  get title(): string {
    if (this.isRankingReward) return rankingNoticeTitle();
    return textOrNothing(this.json.title, 'title') ?? tr('Atualização');
  }

  get body(): string {
    if (this.isRankingReward) return rankingNoticeBody(this.json.data);
    return textOrNothing(this.json.body, 'body') ?? '';
  }

  get date(): Date | undefined {
    return readDate(this.json.createdAt);
  }

  get agencyApproved(): boolean {
    const { type, data } = this.json;
    return type === 'agency_approved' || (isJsonMap(data) && data.status === 'approved');
  }

  private get isRankingReward(): boolean {
    return this.json.type === 'ranking.reward';
  }
}
