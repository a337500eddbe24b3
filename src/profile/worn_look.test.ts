import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Outfit } from '../people/outfit.ts';
import { type LookSection, wornLook } from './worn_look.ts';

const now = Date.parse('2026-05-01T12:00:00Z');
const later = '2026-05-02T12:00:00Z';
const earlier = '2026-05-01T11:00:00Z';

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now }));
afterEach(() => void vi.useRealTimers());

test.each<[string, object, LookSection, string]>([
  ['without a level there is no membership', {}, 'badges', 'Sem SVIP ativo'],
  ['the badge shows the level, at most 10', { level: 14 }, 'badges', 'Insígnia SVIP 10'],
  ['a place without its own style shows the general one', { level: 5, styleLevel: 4 }, 'bubbles', 'Balões · SVIP 4'],
  [
    "a place's own style takes precedence",
    { level: 5, styleLevel: 4, appearance: { frameLevel: 3 } },
    'frames',
    'Molduras · SVIP 3',
  ],
  [
    'a style can be hidden',
    { level: 10, styleLevel: 10, appearance: { showAvatarFrame: false } },
    'frames',
    'Sua moldura atual',
  ],
  [
    'an entrance is shown until it expires',
    { level: 2, styleLevel: 2, appearance: { arrivalExpiresAt: later } },
    'entrances',
    'Entradas · SVIP 2',
  ],
  [
    'an expired entrance is not shown',
    { level: 10, styleLevel: 10, appearance: { arrivalExpiresAt: earlier } },
    'entrances',
    'Sem efeito de entrada',
  ],
  ['a style needs a membership', { level: 0, styleLevel: 4 }, 'bubbles', 'Balão padrão'],
])('%s', (_, member, section, status) => {
  const { decoration } = new Outfit({ svip: { expiresAt: later, styleExpiresAt: later, ...member } });
  expect(wornLook(decoration, section).status).toBe(status);
});
