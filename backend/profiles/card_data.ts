import type { Clock } from '../clock.ts';
import type { Text } from '../i18n/phrases.ts';
import type { Person } from '../people/people.ts';

/** A badge from an event. It can be displayed until it expires. */
export interface EventBadge {
  id: string;
  name: Text;
  imageUrl: string | null;
  expiresAt: string;
}

/** The profile card that is shown in lives. */
export interface ProfileCard {
  /** Goes up with every change, so that changes based on a stale card can be refused. */
  revision: number;
  bio: string | null;
  city: string | null;
  residenceCountryCode: string | null;
  /** Where the account was created. Can't be changed. */
  registrationCountryCode: string | null;
  badges: EventBadge[];
  /** Ids of the displayed badges, in order. */
  displayedBadges: string[];
}

/** Returns a user's card, which callers may change. It is stored with the user. */
export function cardOf(person: Person): ProfileCard {
  person.profileCard ??= {
    revision: 1,
    bio: null,
    city: null,
    residenceCountryCode: null,
    registrationCountryCode: person.phone?.startsWith('+55') ? 'BR' : null,
    badges: [],
    displayedBadges: [],
  };
  return person.profileCard;
}

export function ownedBadges(clock: Clock, person: Person): EventBadge[] {
  return cardOf(person).badges.filter(({ expiresAt }) => Date.parse(expiresAt) > clock.now());
}

export function displayedBadges(clock: Clock, person: Person): EventBadge[] {
  const owned = ownedBadges(clock, person);
  return cardOf(person).displayedBadges.flatMap((id) => owned.find((badge) => badge.id === id) ?? []);
}
