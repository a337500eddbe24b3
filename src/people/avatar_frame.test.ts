import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AvatarFrame } from './avatar_frame.ts';

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-30T12:00:00Z') }));
afterEach(() => void vi.useRealTimers());

test('a frame without any fields is the free default frame', () => {
  const { id, name, imageUrl, sourceLabel, enabled, expired, owned, price, durationLabel, requirement } =
    new AvatarFrame({});
  expect([id, name, imageUrl, sourceLabel]).toEqual([
    'essential',
    'Essencial',
    '/assets/frames/essential.png',
    'Boas-vindas',
  ]);
  expect([enabled, expired, owned, price, durationLabel, requirement]).toEqual([
    true,
    false,
    false,
    0n,
    'Permanente',
    '',
  ]);
});

test('a frame stops being owned and worn at the moment it expires', () => {
  const until = (expiresAt: string) => new AvatarFrame({ expiresAt, owned: true, equipped: true });
  expect(until('2026-12-30T12:00:00.001Z')).toMatchObject({ expired: false, owned: true, equipped: true });
  expect(until('2026-12-30T12:00:00Z')).toMatchObject({ expired: true, owned: false, equipped: false });
  expect(until('amanhã').expired).toBe(false);
});

test.each([
  [{ requirement: '1200 minutos de transmissão válida' }, '1.200 minutos de transmissão válida'],
  [{ requirement: '3º lugar em um ranking encerrado' }, 'Posição 3 em um ranking encerrado'],
  [{ requirement: 'Disponível na loja' }, 'Disponível na loja'],
  [
    { requirement: '1 qualquer', criterion: 'liveDays', threshold: 3 },
    '3 dias com pelo menos 5 minutos de transmissão',
  ],
  [{ requirement: 'Do jeito antigo', criterion: 'rank', threshold: -1 }, 'Do jeito antigo'],
  [{ requirement: 'Surpresa', criterion: 'toString', threshold: 5 }, 'Surpresa'],
])('the requirement of %o is shown as %s', (json, text) => {
  expect(new AvatarFrame(json).requirement).toBe(text);
});
