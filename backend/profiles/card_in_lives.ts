import { Chats } from '../chat/chats.ts';
import { frameOf } from '../frames/worn_frames.ts';
import { gifts } from '../gifts/gift_catalog.ts';
import { ApiError } from '../http/router.ts';
import { Lives } from '../lives/lives.ts';
import { personView } from '../lives/room_events.ts';
import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';
import { svipOf } from '../svip/membership.ts';
import { cardOf, displayedBadges } from './card_data.ts';
import { type Direction, GiftCollections } from './gift_collections.ts';
import { Likers } from './likers.ts';
import { inventedFansOf } from './sample_cards.ts';

const onlineFor = 60_000;
const giftsAtOnce = 100;

/** The profile card that opens when a user is tapped in a live. */
export function setUpCardsInLives(service: Service): void {
  const { router, people, clock, follows } = service;
  const lives = service.get(Lives);

  function isOnline({ id }: Person): boolean {
    if (service.sockets.labelled({ person: id }).length > 0) return true;
    return lives
      .running()
      .some(({ host, simulatedViewers }) => host.id === id || simulatedViewers.some((person) => person.id === id));
  }

  function viewerOf(person: Person, user: Person) {
    const { blocks, settings } = service.get(Chats);
    const isSelf = person.id === user.id;
    const mayMeet = !isSelf && !blocks.between(person.id, user.id);
    const following = follows.has(person.id, user.id);
    return {
      isSelf,
      // Unfollowing is always possible.
      canFollow: mayMeet || following,
      canMessage: mayMeet && settings.of(person).enabled,
      canReport: !isSelf,
      following,
    };
  }

  router.on('GET', '/lives/:id/users/:userId/profile-card', ({ params, person }) => {
    lives.get(params.id!);
    const user = people.get(params.userId!);
    const svip = svipOf(user);
    // Only members have a card. For others the app shows a simpler profile.
    if (svip.level === 0) return { eligible: false, serverTime: clock.iso(), svip, user: personView(user) };
    const isBlocked = service.get(Chats).blocks.between(person.id, user.id);
    const fans = inventedFansOf(user);
    const { bio, city, residenceCountryCode, registrationCountryCode } = cardOf(user);
    return {
      eligible: true,
      serverTime: clock.iso(),
      svip,
      viewer: viewerOf(person, user),
      user: personView(user),
      frame: frameOf(user),
      registrationCountryCode,
      residence: { city: city ?? '', countryCode: residenceCountryCode },
      online: { active: !isBlocked && isOnline(user), expiresAt: clock.iso(onlineFor) },
      bio: bio ?? '',
      stats: {
        followers: follows.followersOf(user.id).length + fans.followers,
        following: follows.followedBy(user.id).length + fans.following,
        uniqueLikes: service.get(Likers).count(user.id) + fans.likes,
      },
      badges: { displayed: displayedBadges(clock, user) },
    };
  });

  router.on('GET', '/lives/:id/users/:userId/profile-card/gifts', ({ params, query }) => {
    lives.get(params.id!);
    const user = people.get(params.userId!);
    requireMember(user);
    const direction = directionOf(query.get('direction'));
    const collection = service.get(GiftCollections);
    const items = gifts.map(({ id, name, thumbnailUrl, symbol }) => ({
      gift: { id, name, thumbnailUrl, symbol },
      count: `${collection.count(user.id, direction, id)}`,
    }));
    const limit = Math.min(giftsAtOnce, Math.max(1, Number(query.get('limit')) || 20));
    const start = (Math.max(1, Number(query.get('page')) || 1) - 1) * limit;
    return { items: items.slice(start, start + limit), hasMore: start + limit < items.length };
  });
}

function requireMember(user: Person): void {
  if (svipOf(user).level > 0) return;
  throw new ApiError(404, 'PROFILE_CARD_UNAVAILABLE', 'Este card SVIP não está disponível.');
}

function directionOf(value: string | null): Direction {
  if (value === 'sent' || value === 'received') return value;
  throw new ApiError(422, 'INVALID_FIELD', 'Confira os dados informados.');
}
