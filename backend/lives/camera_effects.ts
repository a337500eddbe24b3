import type { Lives } from './lives.ts';

/** The app contains the artwork of these effects. */
const effects = [
  { id: 'none', name: 'Sem efeito' },
  { id: 'crown', name: 'Coroa', category: 'Realeza' },
  { id: 'cat', name: 'Gatinho', category: 'Bichos' },
  { id: 'neon', name: 'Neon', category: 'Luz' },
  { id: 'hearts', name: 'Corações', category: 'Romance' },
  { id: 'butterfly', name: 'Borboletas', category: 'Bichos' },
  { id: 'fox', name: 'Raposa', category: 'Bichos' },
  { id: 'ice', name: 'Gelo', category: 'Natureza' },
  { id: 'royal', name: 'Majestade', category: 'Realeza' },
  { id: 'cyber', name: 'Cyber', category: 'Luz' },
  { id: 'halo', name: 'Auréola', category: 'Luz' },
  { id: 'flora', name: 'Flora', category: 'Natureza' },
  { id: 'dragon', name: 'Dragão', category: 'Bichos' },
];

/** The camera effects for hosts. */
export function setUpCameraEffects({ service }: Lives): void {
  service.router.on('GET', '/live-effects', () => ({
    provider: 'open',
    enabled: true,
    ready: true,
    effects,
    assetBase: '',
    serverTime: service.clock.iso(),
  }));
}
