import type { Clock } from '../clock.ts';
import type { Text } from '../i18n/phrases.ts';
import type { Person } from '../people/people.ts';

/** What somebody got at an event. It can be shown until it runs out. */
export interface EventBadge {
  id: string;
  name: Text;
  imageUrl: string | null;
  expiresAt: string;
}

/** What people tell about themselves to whoever taps them in a live. */
export interface ProfileCard {
  /** Grows with every change, so that a device that knows an older one can be told. */
  revision: number;
  bio: string | null;
  city: string | null;
  residenceCountryCode: string | null;
  /** Where the account was made. Nobody changes it. */
  registrationCountryCode: string | null;
  badges: EventBadge[];
  /** Which of them are shown, by id and in this order. */
  displayedBadges: string[];
}

/** Somebody's card, to be read and changed. It is kept with the person. */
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
