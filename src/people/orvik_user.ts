import { requiredMap, requiredText, textOrNothing } from '../data/json.ts';

export interface OrvikUserFields {
  id: string;
  /** The ID that is shown to users. */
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
    const json = requiredMap(value, 'user');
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

/** Returns the first letters of the first two words of a name. */
export function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/u).slice(0, 2);
  return words
    .map((word) => [...word][0] ?? '')
    .join('')
    .toUpperCase();
}
