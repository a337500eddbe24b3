import { minPeopleQueryLength } from '../../contract/text_lengths.ts';
import { Agencies } from '../agency/agencies.ts';
import { ApiError } from '../http/router.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import { tooFast } from '../limits/rate_limiter.ts';
import { publicProfile } from '../people/people.ts';
import type { Chats } from './chats.ts';
import { plainText } from './plain_text.ts';

const maxResults = 30;
/** The app searches at most three times per second, while the user is typing. */
const maxSearches = { count: 32, within: 10_000 };

/** Searching for users, viewing profiles and blocking. */
export function setUpPeopleSearch(chats: Chats): void {
  const { router, people, clock } = chats.service;
  /** Limits searches, because each one reads all names and blocks other requests meanwhile. */
  const searches = new AttemptLimiter(clock, maxSearches.count, maxSearches.within, tooFast);

  router.on('GET', '/users/search', ({ person: asker, query }) => {
    const wanted = plainText(query.get('q') ?? '');
    if (wanted.length < minPeopleQueryLength) return { users: [] };
    searches.count(asker.id);
    const found = people.all().flatMap((person) => {
      if (!person.profileCompleted) return [];
      const name = plainText(person.displayName);
      const place = name.startsWith(wanted) || person.publicId === wanted ? 0 : name.includes(` ${wanted}`) ? 1 : 2;
      return place < 2 || name.includes(wanted) || person.publicId.startsWith(wanted) ? [{ person, name, place }] : [];
    });
    // Not with `localeCompare`, which would block all other requests while it sorts thousands of names.
    found.sort((a, b) => a.place - b.place || (a.name < b.name ? -1 : Number(a.name > b.name)));
    return { users: found.slice(0, maxResults).map(({ person }) => publicProfile(person)) };
  });

  router.on('GET', '/users/:id/profile', ({ person, params }) => {
    const user = people.get(params.id!);
    return {
      user: publicProfile(user),
      blockedByMe: chats.blocks.has(person.id, user.id),
      interactionBlocked: chats.blocks.between(person.id, user.id),
      isSelf: user.id === person.id,
      agency: chats.service.get(Agencies).badgeOf(user.id),
    };
  });

  router.on('GET', '/chat/blocks', ({ person }) => ({
    blocks: chats.blocks.of(person.id).map((id) => ({ user: publicProfile(people.get(id)) })),
  }));

  router.on('POST', '/chat/blocks/:id', ({ person, params, body }) => {
    // Blocking works even while chat is switched off.
    chats.settings.requireOwnAccount(person);
    const other = people.get(params.id!);
    if (typeof body.blocked !== 'boolean') throw new ApiError(422, 'INVALID_FIELD', 'Confira os dados informados.');
    if (other.id === person.id) throw new ApiError(409, 'BLOCK_SELF', 'Você não pode bloquear a si mesmo.');
    chats.block(person.id, other.id, body.blocked);
    chats.service.persistedState.saveNow();
    return {};
  });
}
