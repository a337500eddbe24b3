import { expect, test } from 'vitest';
import { type LookSection, wornLook } from './worn_look.ts';

const now = Date.parse('2026-05-01T12:00:00Z');
const later = '2026-05-02T12:00:00Z';
const earlier = '2026-05-01T11:00:00Z';

test.each<[string, object, LookSection, string]>([
  ['nobody is a member without a decoration', {}, 'badges', 'Sem SVIP ativo'],
  ['the badge follows the level, of which there are ten', { level: 14 }, 'badges', 'Insígnia SVIP 10'],
  [
    'a place without a style of its own shows the general one',
    { level: 5, styleLevel: 4 },
    'bubbles',
    'Balões · SVIP 4',
  ],
  [
    'its own style goes before the general one',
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
    'an entrance shows until its end',
    { level: 2, styleLevel: 2, appearance: { arrivalExpiresAt: later } },
    'entrances',
    'Entradas · SVIP 2',
  ],
  [
    'and not after it',
    { level: 10, styleLevel: 10, appearance: { arrivalExpiresAt: earlier } },
    'entrances',
    'Sem efeito de entrada',
  ],
  ['a style needs a membership', { level: 0, styleLevel: 4 }, 'bubbles', 'Balão padrão'],
])('%s', (_, decoration, section, status) => {
  expect(wornLook({ ...decoration }, section, now).status).toBe(status);
});
