import { jsonInt, jsonList, jsonMap, jsonText } from '../../data/json.ts';

export interface EventBadge {
  id: string;
  name: string;
  imageUrl: string | undefined;
}

/** The user's own public card. */
export interface OwnCard {
  /** Sent back unchanged, so that the back-end can detect a conflicting change. */
  revision: unknown;
  bio: string | null;
  city: string | null;
  residenceCountryCode: string | null;
  registrationCountryCode: string | null;
  /** The countries that can be chosen as residence. */
  countryCodes: readonly string[];
  ownedBadges: readonly EventBadge[];
  /** The IDs of the badges on the card, in their order. */
  displayedBadges: readonly string[];
  badgeLimit: number;
  canEditBadges: boolean;
  svipLevel: number;
}

export function readOwnCard(response: unknown): OwnCard {
  const json = jsonMap(response);
  const badges = jsonMap(json.badges);
  const ownedBadges = jsonList(badges.owned).flatMap((value) => readBadge(value) ?? []);
  const displayed = jsonList(badges.displayed).flatMap((value) => readBadge(value)?.id ?? []);
  const limit = jsonMap(json.limits).eventBadges;
  return {
    revision: json.revision,
    bio: textOrNull(json.bio),
    city: textOrNull(json.city),
    residenceCountryCode: textOrNull(json.residenceCountryCode),
    registrationCountryCode: textOrNull(json.registrationCountryCode),
    countryCodes: [...new Set(jsonList(json.countryCodes).filter(isCountryCode))],
    ownedBadges,
    displayedBadges: ownedOnly(displayed, ownedBadges),
    badgeLimit: limit === undefined || limit === null ? 12 : jsonInt(limit),
    canEditBadges: json.canEditBadges === true,
    svipLevel: jsonInt(jsonMap(badges.mandatorySvip).level),
  };
}

/** Removes duplicates and badges that the user no longer owns. */
export function ownedOnly(ids: readonly string[], owned: readonly EventBadge[]): string[] {
  return [...new Set(ids)].filter((id) => owned.some((badge) => badge.id === id));
}

function readBadge(value: unknown): EventBadge | undefined {
  const { id, name, imageUrl } = jsonMap(value);
  if (typeof id !== 'string') return undefined;
  return { id, name: jsonText(name) ?? '', imageUrl: jsonText(imageUrl) || undefined };
}

function textOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}

function isCountryCode(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Z]{2}$/.test(value);
}
