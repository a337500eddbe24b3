import { minute, second } from '../../contract/durations.ts';
import { maxCoverSize } from '../../contract/request_limits.ts';
import { gameNameLength, liveTitleLength } from '../../contract/text_lengths.ts';
import type { MediaFile } from '../http/media_files.ts';
import { ApiError, signedOut } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import type { Person } from '../people/people.ts';
import { publicPicture } from '../people/public_picture.ts';
import { textOf } from '../written_text.ts';
import { games } from './games.ts';
import type { Lives } from './lives.ts';
import type { Room, RoomDetails } from './room.ts';

const cameraCategories = ['Conversa', 'Música', 'Lifestyle'];
/**
 * How many followers of a host are notified at a time. Each notification saves the whole list of its user, so thousands
 * at once would block all other requests for seconds.
 */
const notifiedAtOnce = 100;
/** Notifies 25,000 followers in about a minute. */
const notificationPause = second / 4;
/** Lives that started longer ago have notified all followers. */
const maxNotificationTime = 10 * minute;
const badCover = 'Use uma capa em PNG, JPEG ou WebP de até 3 MB.';

/** Routes for starting camera, screen and audio lives. A live is listed once its host has joined it. */
export function setUpGoingLive(lives: Lives): void {
  const { service } = lives;
  const { router, pictures, notifications, follows } = service;
  /** Limited, because ended lives are stored for a while. */
  const startLimit = new AttemptLimiter(service.clock, 50, 10 * minute);
  lives.ended.subscribe(({ details }) => pictures.remove(details.coverUrl));

  router.on('POST', '/lives', ({ person, body }) => {
    const category = String(body.category);
    if (!cameraCategories.includes(category)) {
      throw new ApiError(422, 'INVALID_FIELD', 'Escolha uma categoria para sua live.');
    }
    return startLive(person, { title: title(body), category, source: 'camera' });
  });

  router.on('POST', '/lives/audio', ({ person, body }) =>
    service.runOnce(person.id, body.idempotencyKey, () =>
      startLive(person, { title: title(body), category: 'Conversa', source: 'audio' }),
    ),
  );

  router.onFile('/lives/mobile-screen', ({ person, body }) =>
    service.runOnce(person.id, body.idempotencyKey, async () => {
      const gameName = textOf(body, 'gameName', {
        ...gameNameLength,
        refusal: 'Informe o jogo que você vai transmitir.',
      });
      const details = { title: title(body), category: 'Jogos', source: 'mobile_screen', gameName } as const;
      return startLive(person, details, body.coverImage);
    }),
  );

  router.on('GET', '/lives/games', () => ({ games: games.map((name) => ({ name })) }));

  async function startLive(host: Person, details: Omit<RoomDetails, 'id' | 'host'>, coverImage?: unknown) {
    startLimit.count(host.id);
    const cover = coverImage === undefined ? undefined : await readCover(host, coverImage);
    // The account may have been deleted while the cover was waiting.
    if (!service.people.find(host.id)) throw signedOut;
    const room = lives.create(host, details);
    if (cover) room.details.coverUrl = pictures.add(cover);
    return { live: room.view(), serverTime: service.clock.iso() };
  }

  lives.started.subscribe((room) => notify(room));
  // Continues after a restart, when the saved state is loaded.
  service.clock.after(0, () => {
    for (const room of lives.running()) {
      if (!room.crowd && service.clock.now() - room.startedAt! < maxNotificationTime) notify(room);
    }
  });

  /** Notifies the followers who haven't joined the live and don't know about it, one group after another. */
  function notify(room: Room, followers = follows.followersOf(room.host.id)): void {
    const { id, host, visitors } = room;
    const isNotified = (follower: string) => notifications.of(follower).some(({ data }) => data.liveId === id);
    for (const follower of followers.slice(0, notifiedAtOnce)) {
      if (visitors.has(follower) || isNotified(follower)) continue;
      // The follower may have unfollowed the host while earlier groups were notified.
      if (!follows.has(follower, host.id) || lives.isBlocked(room, { id: follower })) continue;
      notifications.add(follower, {
        type: 'live.following_started',
        // A new notification about a host replaces the old one, so that a host who restarts often doesn't push out
        // others.
        about: host.id,
        title: phrase('{0} está ao vivo', host.displayName),
        body: phrase('Entre agora e participe da conversa.'),
        data: { liveId: id },
      });
    }
    const others = followers.slice(notifiedAtOnce);
    if (others.length > 0) service.clock.after(notificationPause, () => !room.ended && notify(room, others));
  }
}

function title(body: Record<string, unknown>): string {
  return textOf(body, 'title', { ...liveTitleLength, refusal: 'Dê à sua live um título de 3 a 100 caracteres.' });
}

async function readCover(host: Person, value: unknown): Promise<MediaFile> {
  const { mimeType, dataBase64 } = Object(value) as Record<string, unknown>;
  const file = typeof dataBase64 === 'string' ? Buffer.from(dataBase64, 'base64') : Buffer.alloc(0);
  const body = file.length > maxCoverSize ? undefined : await publicPicture(host.id, String(mimeType), file);
  if (!body) throw new ApiError(422, 'INVALID_COVER', badCover);
  return { type: String(mimeType), body };
}
