import { randomUUID } from 'node:crypto';
import type { Lives } from './lives.ts';

/** Effects and checks of presence, as a room without any of them meets them. */
export function effectsAndPresence(lives: Lives): void {
  const { router, clock } = lives.service;
  router.on('GET', '/live-effects', () => ({
    provider: 'open',
    enabled: false,
    ready: false,
    effects: [{ id: 'none', name: 'Sem efeito' }],
    assetBase: '',
    serverTime: clock.iso(),
  }));

  router.on('POST', '/lives/:id/presence/challenge', ({ params, person, body }) => {
    lives.peer(lives.open(params.id!), person, body.peerId);
    return { nonce: randomUUID() };
  });
  router.on('POST', '/lives/:id/presence', ({ params, person, body }) => {
    lives.peer(lives.open(params.id!), person, body.peerId);
    return { safety: { presenceEnabled: false } };
  });
}
