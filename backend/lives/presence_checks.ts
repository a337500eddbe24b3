import { randomUUID } from 'node:crypto';
import { minute } from '../../contract/durations.ts';
import { maxPresencePhotoSize } from '../../contract/request_limits.ts';
import { ApiError } from '../http/router.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import type { Person } from '../people/people.ts';
import { publicPicture } from '../people/public_picture.ts';
import { hostOnly, type Lives } from './lives.ts';
import type { Room } from './room.ts';

interface Challenge {
  nonce: string;
  peerId: string;
  expiresAt: number;
}

/**
 * Presence checks, if enabled: hosts of camera lives must send a picture from time to time. Pictures are validated, but
 * neither stored nor reviewed, and a missing one doesn't end the live.
 */
export class PresenceChecks {
  private enabled = false;
  private readonly challenges = new WeakMap<Room, Challenge>();

  constructor(lives: Lives) {
    const { router, dev, clock } = lives.service;
    /** The app sends one a minute. Limited, because other users' pictures wait until these are decoded. */
    const pictures = new AttemptLimiter(clock, 20, minute);
    const hostPeer = (id: string, person: Person, peerId: unknown) => {
      const room = lives.getUnfinished(id);
      const peer = lives.peer(room, person, peerId);
      if (!peer.publishes) throw hostOnly;
      return { room, peer };
    };

    router.on('POST', '/lives/:id/presence/challenge', ({ params, person, body }) => {
      const { room, peer } = hostPeer(params.id!, person, body.peerId);
      const nonce = randomUUID();
      this.challenges.set(room, { nonce, peerId: peer.id, expiresAt: clock.now() + minute });
      return { nonce };
    });
    router.onFile('/lives/:id/presence', async ({ params, person, body }) => {
      const { room, peer } = hostPeer(params.id!, person, body.peerId);
      const challenge = this.challenges.get(room);
      // Each challenge is valid once, so that an old picture can't be sent again.
      this.challenges.delete(room);
      const isAsked = challenge?.nonce === body.nonce && challenge?.peerId === peer.id;
      if (!isAsked || challenge.expiresAt < clock.now()) {
        throw new ApiError(409, 'PRESENCE_EXPIRED', 'Esta verificação expirou.');
      }
      pictures.count(person.id);
      const picture = Buffer.from(typeof body.image === 'string' ? body.image : '', 'base64');
      // The host's picture is only checked and then discarded, so it is reduced to a single pixel.
      if (picture.length > maxPresencePhotoSize || !(await publicPicture(person.id, 'image/png', picture, 1))) {
        throw new ApiError(422, 'INVALID_PICTURE', 'Não foi possível ler a imagem.');
      }
      return { safety: this.view(room) };
    });
    dev.on('POST', '/dev/presence', 'asks the hosts of camera lives for a picture once a minute: {enabled}', (call) => {
      this.enabled = call.body.enabled !== false;
      for (const room of lives.unfinished()) {
        lives.broadcast(room, { type: 'room', serverTime: clock.iso(), safety: this.view(room) });
      }
      return { enabled: this.enabled };
    });
  }

  /** The presence settings that the room's clients receive. */
  view({ details }: Room) {
    return { presenceEnabled: this.enabled && details.source !== 'audio' };
  }
}
