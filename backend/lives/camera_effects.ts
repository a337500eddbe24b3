import type { Lives } from './lives.ts';

/** The app's own effects: it brings their art along. */
const effects = [
  { id: 'none', name: 'Sem efeito' },
  { id: 'crown', name: 'Coroa', category: 'Realeza' },
  { id: 'cat', name: 'Gatinho', category: 'Bichos' },
  { id: 'hearts', name: 'Corações', category: 'Romance' },
  { id: 'butterfly', name: 'Borboletas', category: 'Bichos' },
  { id: 'royal', name: 'Majestade', category: 'Realeza' },
  { id: 'flora', name: 'Flora', category: 'Natureza' },
];

/** What hosts can wear on camera. */
export function cameraEffects({ service }: Lives): void {
  service.router.on('GET', '/live-effects', () => ({
    provider: 'open',
    enabled: true,
    ready: true,
    effects,
    assetBase: '',
    serverTime: service.clock.iso(),
  }));
}
