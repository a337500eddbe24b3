import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { phrase } from '../i18n/phrases.ts';
import type { Service } from '../service.ts';

/** Badges of events. `npm run art -- badges/festival` renders their pictures. */
export const eventBadges = {
  festival: phrase('Festival de Presentes'),
  voice: phrase('Voz da Semana'),
  carnival: phrase('Carnaval Orvik'),
  meteors: phrase('Noite dos Cometas'),
  friendship: phrase('Mês da Amizade'),
} as const;

export function serveBadgeFiles({ media }: Service): void {
  media.on('/media/badges/:id.webp', ({ id }) => {
    if (!Object.hasOwn(eventBadges, id!)) return undefined;
    return { type: 'image/webp', body: readFileSync(fileURLToPath(new URL(`./badges/${id}.webp`, import.meta.url))) };
  });
}
