import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { Service } from '../service.ts';

/** What can be won at events. Their pictures are made by `npm run art -- badges/festival`. */
export const eventBadges = {
  festival: 'Festival de Presentes',
  voice: 'Voz da Semana',
  carnival: 'Carnaval Orvik',
  meteors: 'Noite dos Cometas',
  friendship: 'Mês da Amizade',
} as const;

export function badgeFiles({ media }: Service): void {
  media.on('/media/badges/:id.webp', ({ id }) => {
    if (!Object.hasOwn(eventBadges, id!)) return undefined;
    return { type: 'image/webp', body: readFileSync(fileURLToPath(new URL(`./badges/${id}.webp`, import.meta.url))) };
  });
}
