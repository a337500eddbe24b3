/*
 * Answers requests for the camera effects and for presence checks in a live. The list of effects
 * is fixed, while both presence routes first look up the open live and the caller's peer in it.
 */
import { randomUUID } from 'node:crypto';
import type { Lives } from './lives.ts';

/** The app's own effects: it brings their art along. */
const effects = [
  { id: 'none', name: 'Sem efeito' },
  { id: 'crown', name: 'Coroa', category: 'Realeza' },
];

/** Effects on the camera, and checks of presence. */
export function effectsAndPresence(lives: Lives): void {
  const { router, clock } = lives.service;
  router.on('GET', '/live-effects', () => ({
    provider: 'open',
    enabled: true,
    ready: true,
    effects,
    assetBase: '',
    serverTime: clock.iso(),
  }));

  router.on('POST', '/lives/:id/presence/challenge', ({ params, person, body }) => {
    // Comes before the answer, so an error thrown here leaves the caller without a nonce.
    lives.peer(lives.open(params.id!), person, body.peerId);
    return { nonce: randomUUID() };
  });
  router.on('POST', '/lives/:id/presence', ({ params, person, body }) => {
    lives.peer(lives.open(params.id!), person, body.peerId);
    return { safety: { presenceEnabled: false } };
  });
}
