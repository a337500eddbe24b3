import { isDeepStrictEqual } from 'node:util';
import { maxCardLengths } from '../../contract/text_lengths.ts';
import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';
import { svipOf } from '../svip/membership.ts';
import { readableText } from '../written_text.ts';
import { cardOf, displayedBadges, type EventBadge, ownedBadges, type ProfileCard } from './card_data.ts';
import { countryCodes } from './countries.ts';

const maxBadges = 12;

type Changes = Pick<ProfileCard, 'bio' | 'city' | 'residenceCountryCode' | 'displayedBadges'>;

/** Routes with which users view and edit their own card. */
export function setUpCardEditing({ router, clock, persistedState }: Service): void {
  router.on('GET', '/me/profile-card', ({ person }) => {
    const { revision, bio, city, residenceCountryCode, registrationCountryCode } = cardOf(person);
    const { level } = svipOf(person);
    return {
      revision,
      bio,
      city,
      residenceCountryCode,
      registrationCountryCode,
      countryCodes,
      badges: {
        owned: ownedBadges(clock, person).map(badgeView),
        displayed: displayedBadges(clock, person).map(badgeView),
        mandatorySvip: { level },
      },
      limits: { eventBadges: maxBadges },
      canEditBadges: level > 0,
    };
  });

  router.on('POST', '/me/profile-card', ({ person, body }) => {
    const card = cardOf(person);
    const { bio, city, residenceCountryCode } = card;
    const displayed = displayedBadges(clock, person).map(({ id }) => id);
    const known: Changes = { bio, city, residenceCountryCode, displayedBadges: displayed };
    const wanted: Changes = {
      bio: writtenIn(body.bio, maxCardLengths.bio),
      city: writtenIn(body.city, maxCardLengths.city)?.replace(/\s+/g, ' ') ?? null,
      residenceCountryCode: residenceIn(body.residenceCountryCode, card),
      displayedBadges: badgesIn(body.eventBadgeIds, ownedBadges(clock, person), card),
    };
    // No change, or a retry after a lost response or a failed save.
    if (isDeepStrictEqual(wanted, known)) {
      persistedState.requireSaved();
      return {};
    }
    if (body.revision !== card.revision) {
      throw new ApiError(409, 'PROFILE_CARD_CHANGED', 'Seu card mudou em outro aparelho. Atualize as informações.');
    }
    if (!isDeepStrictEqual(wanted.displayedBadges, displayed)) checkBadges(person, wanted.displayedBadges);
    Object.assign(card, wanted, { revision: card.revision + 1 });
    persistedState.saveNow();
    return {};
  });

  function checkBadges(person: Person, { length }: readonly string[]): void {
    if (svipOf(person).level === 0) {
      throw new ApiError(403, 'SVIP_REQUIRED', 'É necessário ter SVIP ativo para editar as insígnias do card.');
    }
    if (length > maxBadges) {
      throw new ApiError(422, 'TOO_MANY_BADGES', `Escolha no máximo ${maxBadges} insígnias.`);
    }
  }
}

const badgeView = ({ id, name, imageUrl }: EventBadge) => ({ id, name, imageUrl });

const invalid = () => new ApiError(422, 'INVALID_FIELD', 'Confira os dados informados.');

function writtenIn(value: unknown, limit: number): string | null {
  const text = readableText(value);
  // Spread, so that an emoji counts as one character.
  if ([...text].length > limit) throw new ApiError(422, 'INVALID_FIELD', `Use no máximo ${limit} caracteres.`);
  return text || null;
}

function residenceIn(value: unknown, { residenceCountryCode }: ProfileCard): string | null {
  if (value === undefined || value === null) return null;
  if (typeof value !== 'string' || ![residenceCountryCode, ...countryCodes].includes(value)) throw invalid();
  return value;
}

/** Drops badges that have just expired, but refuses those that the user has never had. */
function badgesIn(value: unknown, owned: readonly EventBadge[], { badges }: ProfileCard): string[] {
  if (!Array.isArray(value) || new Set(value).size < value.length) throw invalid();
  if (value.some((id) => !badges.some((badge) => badge.id === id))) throw invalid();
  return value.filter((id) => owned.some((badge) => badge.id === id));
}
