import type { Lives } from './lives.ts';

/** The app's own effects: it brings their art along. */
const effects = [
  { id: 'none', name: 'Sem efeito' },
  { id: 'crown', name: 'Coroa', category: 'Realeza' },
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
