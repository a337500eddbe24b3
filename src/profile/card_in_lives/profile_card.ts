import { readInstant } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonAmount, jsonInt, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { AvatarFrame } from '../../people/avatar_frame.ts';
import { cutLongWords } from '../../people/long_words.ts';
import { readLevelAndBenefits } from '../../people/outfit.ts';
import type { SvipDecoration } from '../../svip/decoration.ts';

export interface CardBadge {
  name: string;
  imageUrl: string | undefined;
  /** Timestamp by the back-end's clock, like all times of a card. */
  expiresAt: number;
}

/** The profile of a user, as others in a live see it. */
export interface ProfileCard {
  eligible: boolean;
  /** For the badge and the name of a member. */
  svip: SvipDecoration;
  level: number;
  memberUntil: number | undefined;
  /** What the signed-in user may do on this card. */
  viewer: Record<'isSelf' | 'canFollow' | 'canMessage' | 'canReport' | 'following', boolean>;
  displayName: string;
  publicId: string;
  avatarUrl: string | undefined;
  frame: AvatarFrame | undefined;
  registrationCountry: string | undefined;
  residence: { city: string; country: string };
  /** `undefined` if the user is offline. */
  onlineUntil: number | undefined;
  bio: string;
  /** Numbers as text, because they can be larger than `number` allows. */
  stats: Record<'followers' | 'following' | 'uniqueLikes', string>;
  badges: readonly CardBadge[];
}

export function readProfileCard(json: JsonMap): ProfileCard {
  const svip = jsonMap(json.svip);
  const viewer = jsonMap(json.viewer);
  const user = jsonMap(json.user);
  const residence = jsonMap(json.residence);
  const online = jsonMap(json.online);
  const stats = jsonMap(json.stats);
  return {
    eligible: json.eligible === true,
    svip: readLevelAndBenefits(json.svip),
    level: jsonInt(svip.level),
    memberUntil: readInstant(svip.expiresAt),
    viewer: {
      isSelf: viewer.isSelf === true,
      canFollow: viewer.canFollow === true,
      canMessage: viewer.canMessage === true,
      canReport: viewer.canReport === true,
      following: viewer.following === true,
    },
    displayName: cutLongWords(jsonText(user.displayName) ?? ''),
    publicId: jsonText(user.publicId) ?? '',
    avatarUrl: textOnly(user.avatarUrl),
    frame: isJsonMap(json.frame) ? new AvatarFrame(json.frame) : undefined,
    registrationCountry: textOnly(json.registrationCountryCode),
    residence: { city: jsonText(residence.city) ?? '', country: jsonText(residence.countryCode) ?? '' },
    onlineUntil: online.active === true ? readInstant(online.expiresAt) : undefined,
    bio: cutLongWords(jsonText(json.bio) ?? ''),
    stats: {
      followers: jsonText(stats.followers) ?? '0',
      following: jsonText(stats.following) ?? '0',
      uniqueLikes: jsonText(stats.uniqueLikes) ?? '0',
    },
    badges: jsonList(jsonMap(json.badges).displayed).flatMap((entry) => readBadge(jsonMap(entry)) ?? []),
  };
}

/** Badges are worn for a limited time, so one without a valid end isn't shown. */
function readBadge(json: JsonMap): CardBadge | undefined {
  const expiresAt = readInstant(json.expiresAt);
  if (expiresAt === undefined) return undefined;
  return { name: jsonText(json.name) ?? '', imageUrl: textOnly(json.imageUrl), expiresAt };
}

/** A gift of the catalog, and how often the user has sent or received it. With 0 it is locked. */
export interface CollectedGift {
  id: string;
  /** A source text for gifts of the built-in catalog. */
  name: string;
  thumbnailUrl: string | undefined;
  symbol: string;
  count: bigint;
}

export function readCollectedGift(json: JsonMap): CollectedGift {
  const gift = jsonMap(json.gift);
  return {
    id: jsonText(gift.id) ?? '',
    name: jsonText(gift.name) ?? '',
    thumbnailUrl: textOnly(gift.thumbnailUrl),
    symbol: jsonText(gift.symbol) ?? '✦',
    count: jsonAmount(json.count),
  };
}

function textOnly(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined;
}
