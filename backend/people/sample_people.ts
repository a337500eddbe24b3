import { createHash } from 'node:crypto';
import { day } from '../../contract/durations.ts';
import type { Service } from '../service.ts';
import { type Look, portrait } from './sample_portraits.ts';

const black = '#211821';
const darkBrown = '#3b2320';
const brown = '#6a3b26';
const copper = '#b5532a';
const blond = '#e6b566';
const grey = '#a9a3ab';

interface Sample {
  name: string;
  look: Look;
}

const sample = (
  name: string,
  skin: number,
  hair: Look['hair'],
  hairColour: string,
  top: Look['top'],
  topColour: string,
  background: [string, string],
  scene: Look['scene'],
  more: Pick<Look, 'mouth' | 'beard' | 'extras'> = {},
): Sample => ({ name, look: { skin, hair, hairColour, top, topColour, background, scene, ...more } });

/** Don't reorder: `sampleId(0)` must always refer to the same person. */
const samples: Sample[] = [
  sample('Ana Beatriz', 3, 'wavy', darkBrown, 'v', '#ff5d8f', ['#8b5cf6', '#f472b6'], 'sun', {
    mouth: 'laugh',
    extras: ['hoops', 'lashes'],
  }),
  sample('Rafael Moura', 4, 'quiff', black, 'hoodie', '#22b8cf', ['#2563eb', '#22d3ee'], 'waves', { beard: 'short' }),
  sample('Luna Castro', 1, 'fringe', '#d9488b', 'straps', '#3b2a68', ['#fb7185', '#fdba74'], 'rays', {
    extras: ['headphones', 'lashes'],
  }),
  sample('Thiago Reis', 6, 'buzz', black, 'crew', '#ffd166', ['#f97316', '#facc15'], 'hills', {
    mouth: 'laugh',
    beard: 'short',
  }),
  sample('Camila Duarte', 5, 'afro', black, 'v', '#ffb703', ['#db2777', '#7c3aed'], 'arch', {
    mouth: 'laugh',
    extras: ['hoops', 'lashes'],
  }),
  sample('Kenji Watanabe', 1, 'short', black, 'turtleneck', '#2f3e63', ['#34d399', '#0ea5e9'], 'sun', {
    extras: ['round glasses'],
  }),
  sample('Isabela Rocha', 2, 'long', brown, 'blazer', '#6d4aff', ['#f9a8d4', '#a78bfa'], 'waves', {
    extras: ['studs', 'lashes'],
  }),
  sample('Malik Johnson', 7, 'locs', black, 'hoodie', '#ef476f', ['#7c3aed', '#2563eb'], 'dots', { beard: 'short' }),
  sample('Sofia Almeida', 0, 'bun', copper, 'turtleneck', '#2a9d8f', ['#fcd34d', '#fb923c'], 'arch', {
    extras: ['freckles', 'lashes'],
  }),
  sample('Diego Fernández', 3, 'curls', darkBrown, 'shirt', '#4361ee', ['#06b6d4', '#3b82f6'], 'hills', {
    mouth: 'laugh',
    beard: 'full',
  }),
  sample('Aisha Rahman', 3, 'hijab', '#f28fb1', 'crew', '#7a3e75', ['#a78bfa', '#60a5fa'], 'arch', {
    extras: ['lashes'],
  }),
  sample('Bruno Tavares', 2, 'cap', '#ef476f', 'crew', '#f7f7ff', ['#10b981', '#84cc16'], 'rays', { beard: 'short' }),
  sample('Marina Lopes', 2, 'bob', black, 'straps', '#ff7b54', ['#38bdf8', '#818cf8'], 'sun', {
    mouth: 'calm',
    extras: ['hoops', 'lashes'],
  }),
  sample('Noah Becker', 0, 'quiff', blond, 'shirt', '#118ab2', ['#c084fc', '#f472b6'], 'dots', {}),
  sample('Priya Nair', 4, 'long', black, 'v', '#e63971', ['#f59e0b', '#ef4444'], 'waves', {
    mouth: 'laugh',
    extras: ['studs', 'lashes', 'flower'],
  }),
  sample('João Pedro', 5, 'curls', black, 'hoodie', '#8ac926', ['#0ea5e9', '#14b8a6'], 'dots', {
    extras: ['headphones'],
  }),
  sample('Valentina Cruz', 1, 'ponytail', brown, 'crew', '#ff5d8f', ['#f472b6', '#fb7185'], 'hills', {
    mouth: 'laugh',
    extras: ['lashes'],
  }),
  sample('Emeka Obi', 7, 'short', black, 'blazer', '#e07a1f', ['#16a34a', '#0d9488'], 'arch', { mouth: 'laugh' }),
  sample('Yasmin Farias', 4, 'braids', black, 'straps', '#00b4a0', ['#e879f9', '#8b5cf6'], 'rays', {
    extras: ['lashes'],
  }),
  sample('Lucas Andrade', 1, 'beanie', '#3d5a80', 'crew', '#ee6c4d', ['#94a3b8', '#6366f1'], 'hills', {
    beard: 'full',
    extras: ['round glasses'],
  }),
  sample('Min-ji Park', 0, 'fringe', black, 'turtleneck', '#ffc8dd', ['#c4b5fd', '#f9a8d4'], 'dots', {
    extras: ['lashes'],
  }),
  sample('Caio Martins', 3, 'bald', darkBrown, 'crew', '#3a0ca3', ['#fb923c', '#f43f5e'], 'sun', {
    beard: 'full',
    mouth: 'laugh',
  }),
  sample('Beatriz Nunes', 0, 'wavy', blond, 'shirt', '#ff8fab', ['#2dd4bf', '#38bdf8'], 'arch', {
    mouth: 'laugh',
    extras: ['freckles', 'lashes'],
  }),
  sample('Omar Haddad', 3, 'short', black, 'v', '#2b9348', ['#0f766e', '#65a30d'], 'waves', { beard: 'full' }),
  sample('Larissa Pinto', 6, 'bun', black, 'straps', '#ffd60a', ['#ec4899', '#f97316'], 'sun', {
    mouth: 'laugh',
    extras: ['hoops', 'lashes'],
  }),
  sample('Mateus Ribeiro', 2, 'curls', brown, 'turtleneck', '#5c4d7d', ['#fde047', '#fb923c'], 'dots', {
    extras: ['square glasses'],
  }),
  sample('Chloé Martin', 0, 'bob', copper, 'v', '#264653', ['#f87171', '#c084fc'], 'waves', {
    mouth: 'calm',
    extras: ['round glasses', 'lashes', 'freckles'],
  }),
  sample('Gabriel Souza', 6, 'cap', '#3a86ff', 'hoodie', '#2b2d42', ['#a3e635', '#22c55e'], 'rays', { mouth: 'laugh' }),
  sample('Helena Prado', 2, 'pixie', grey, 'blazer', '#c9184a', ['#818cf8', '#22d3ee'], 'arch', {
    extras: ['studs', 'lashes'],
  }),
  sample('Felipe Cardoso', 1, 'quiff', darkBrown, 'crew', '#ffb4a2', ['#4f46e5', '#a855f7'], 'hills', {
    beard: 'moustache',
  }),
  sample('Nia Williams', 6, 'braids', darkBrown, 'crew', '#f72585', ['#06b6d4', '#8b5cf6'], 'sun', {
    mouth: 'laugh',
    extras: ['round glasses', 'lashes'],
  }),
  sample('Renata Lima', 3, 'ponytail', black, 'hoodie', '#b5179e', ['#fbbf24', '#f472b6'], 'rays', {
    extras: ['hoops', 'lashes'],
  }),
  sample('Vitor Azevedo', 4, 'short', black, 'shirt', '#90e0ef', ['#0284c7', '#1d4ed8'], 'dots', {
    mouth: 'laugh',
    extras: ['square glasses'],
  }),
  sample('Elisa Conti', 1, 'long', blond, 'turtleneck', '#9d4edd', ['#fda4af', '#fcd34d'], 'hills', {
    mouth: 'calm',
    extras: ['lashes'],
  }),
  sample('Samuel Dias', 5, 'locs', darkBrown, 'v', '#f3722c', ['#22c55e', '#0891b2'], 'arch', { beard: 'full' }),
  sample('Mei Lin', 1, 'bun', black, 'blazer', '#ff4d6d', ['#fb7185', '#a78bfa'], 'dots', {
    extras: ['flower', 'lashes'],
  }),
  sample('Otávio Barros', 2, 'short', grey, 'blazer', '#33415c', ['#64748b', '#0ea5e9'], 'waves', {
    beard: 'full',
    extras: ['round glasses'],
  }),
  sample('Jade Monteiro', 5, 'curls', '#8c4a23', 'straps', '#4cc9f0', ['#f97316', '#db2777'], 'hills', {
    mouth: 'laugh',
    extras: ['hoops', 'lashes', 'freckles'],
  }),
  sample('Leon Novak', 0, 'beanie', '#9b2226', 'turtleneck', '#e9d8a6', ['#0d9488', '#4f46e5'], 'sun', {
    beard: 'short',
  }),
  sample('Clara Vasconcelos', 2, 'wavy', copper, 'v', '#06d6a0', ['#7c3aed', '#ec4899'], 'rays', {
    mouth: 'laugh',
    extras: ['studs', 'lashes'],
  }),
];

export const sampleCount = samples.length;
const inHiding = 'Otávio Barros';
/** The sample account that has just registered. */
export const newcomerId = stableId('novo');

/** Returns the same id at every start, so that copied addresses keep working. */
export function stableId(name: string): string {
  const digest = createHash('sha256').update(`orvik ${name}`).digest('hex');
  return [
    digest.slice(0, 8),
    digest.slice(8, 12),
    `4${digest.slice(13, 16)}`,
    `a${digest.slice(17, 20)}`,
    digest.slice(20, 32),
  ].join('-');
}

/** The id of the sample live that shows this clip. */
export function sampleLiveId(clip: string): string {
  return stableId(`live ${clip}`);
}

export function sampleId(index: number): string {
  return stableId(samples[index]!.name);
}

function lookOf(personId: string): Look | undefined {
  return samples.find(({ name }) => stableId(name) === personId)?.look;
}

export function createSamplePeople(service: Service): void {
  for (const [index, { name }] of samples.entries()) {
    const id = stableId(name);
    service.people.add({
      id,
      publicId: String(10_482_310 + index * 7_919),
      displayName: name,
      avatarUrl: `/media/people/${id}.svg`,
      createdAt: service.clock.iso(-(400 - index) * day),
      ...(name === inHiding && { hidesInRankings: true }),
    });
  }
  /** Cached, because every list shows them. */
  const portraits = new Map<string, Buffer>();
  service.media.on('/media/people/:id.svg', ({ id }) => {
    const look = lookOf(id!);
    if (!look) return undefined;
    const body = portraits.get(id!) ?? Buffer.from(portrait(look));
    portraits.set(id!, body);
    return { type: 'image/svg+xml', body };
  });
}

/**
 * Deletes all sample people, as if they had deleted their accounts: a published service has none. They would mislead
 * its users, and win the prizes of its rankings.
 */
export function removeSamplePeople(service: Service): void {
  for (const id of [...samples.map(({ name }) => stableId(name)), newcomerId]) {
    service.deleteAccount(id);
    // Otherwise they would stay away when the service is started as the public demonstration.
    service.people.deletedIds.delete(id);
  }
}
