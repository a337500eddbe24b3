import { randomUUID } from 'node:crypto';
import { ApiError } from '../http.ts';
import type { Lives } from './lives.ts';
import { personView } from './room_events.ts';

/** What the service can't do yet says so, instead of looking like a wrong address. */
const comingLater: [string, string][] = [
  ['POST', '/lives/:id/audio/requests'],
  ['POST', '/lives/:id/audio/requests/:requestId/review'],
  ['POST', '/lives/:id/audio/seats/:userId/remove'],
  ['POST', '/lives/:id/audio/seat/leave'],
];

/** Seats and effects, as a room without any of them meets them. */
export function seatsAndEffects(lives: Lives): void {
  const { router, clock } = lives.service;
  const answer = (path: string, quiet: () => Record<string, unknown>) =>
    router.on('GET', path, () => ({ ...quiet(), serverTime: clock.iso() }));

  answer('/lives/:id/audio/music', () => ({ tracks: [] }));
  answer('/live-effects', () => ({
    provider: 'open',
    enabled: false,
    ready: false,
    effects: [{ id: 'none', name: 'Sem efeito' }],
    assetBase: '',
  }));

  router.on('GET', '/lives/:id/audio', ({ params, person }) => {
    const { host, publisher } = lives.get(params.id!);
    const seat = { index: 0, user: personView(host), isHost: true, microphoneEnabled: publisher !== undefined };
    return {
      audio: { seats: [seat], requests: [], mySeat: person.id === host.id ? 0 : null, speakers: [] },
      serverTime: clock.iso(),
    };
  });
  router.on('POST', '/lives/:id/audio/microphone', ({ params, person }) => {
    if (lives.open(params.id!).host.id === person.id) return {};
    throw new ApiError(403, 'AUDIO_SEAT_REQUIRED', 'Você não está em um assento desta sala.');
  });

  router.on('POST', '/lives/:id/presence/challenge', ({ params, person, body }) => {
    lives.peer(lives.open(params.id!), person, body.peerId);
    return { nonce: randomUUID() };
  });
  router.on('POST', '/lives/:id/presence', ({ params, person, body }) => {
    lives.peer(lives.open(params.id!), person, body.peerId);
    return { safety: { presenceEnabled: false } };
  });

  for (const [method, path] of comingLater) {
    router.on(method, path, () => {
      throw new ApiError(404, 'FEATURE_UNAVAILABLE', 'Este recurso ainda não está disponível.');
    });
  }
}
