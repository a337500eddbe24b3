/*
 * Checks how JSON from the back-end is read and what derived values come out of it. The cases feed
 * raw values into the parsers or constructors, so defaults, limits and round trips are tested
 * together.
 */
import { expect, test } from 'vitest';
import { jsonAmount, jsonInt } from '../../data/json.ts';
import { LiveMessage } from '../../people/live_message.ts';
import { LivePerson } from '../../people/live_person.ts';
import { LiveRoom } from './live_room.ts';

test('numbers are read from numbers and texts, and invalid values are zero', () => {
  // Results pair up by position: ' 7 ' gives 7, while 2.5 and '1.5' give 0 instead of being
  // rounded.
  expect([12, 12.0, '12', ' 7 ', -3, 2.5, '1.5', true, null, undefined, '', 'dez', {}].map(jsonInt)).toEqual([
    12, 12, 12, 7, -3, 0, 0, 0, 0, 0, 0, 0, 0,
  ]);
  // This amount is above 2 ** 53, so a detour through `number` would change its digits.
  expect(jsonAmount('12345678901234567890')).toBe(12345678901234567890n);
  expect([jsonAmount('+5'), jsonAmount('1.5'), jsonAmount(null)]).toEqual([5n, 0n, 0n]);
});

test('an anonymous person keeps no identifying data', () => {
  const person = new LivePerson({ id: 'rui', publicId: '7', displayName: 'Rui', avatarUrl: '/rui', anonymous: true });
  // The spread copies own fields only, so `name` needs its own check.
  expect({ ...person }).toEqual({
    id: '',
    publicId: '',
    displayName: '',
    anonymous: true,
    avatarUrl: undefined,
    isOutfitKnown: true,
    outfit: undefined,
  });
  expect(person.name).toBe('Usuário oculto');
  expect(new LivePerson({ displayName: ' ana  maria lima' }).initials).toBe('AM');
  expect(() => new LivePerson({ avatarUrl: 5 })).toThrow(TypeError);
});

test('merging nothing leaves a room unchanged, and its duration is never negative', () => {
  const room = new LiveRoom({
    id: 'sala',
    title: 'Noite',
    source: 'audio',
    status: 'live',
    host: { id: 'bia', displayName: 'Bia', frame: null },
    rewardMode: 'diamonds',
    earnedDiamonds: '12345678901234567890',
    earnedCoins: '1.25',
    startedAt: '2026-12-30T12:00:00.123Z',
  });
  expect(room.merged({})).toEqual(room);
  // From 12:00:00.123 to 12:01:30 is 89,877 ms, which is cut to 89.
  expect(room.merged({ endedAt: '2026-12-30T12:01:30Z' }).durationSeconds).toBe(89);
  expect(room.merged({ endedAt: '2026-12-30T11:00:00Z' }).durationSeconds).toBe(0);
});

test('a gift without a text gets one', () => {
  expect(new LiveMessage({ type: 'gift', gift: { name: 'Rosa' } }).displayText).toBe('enviou Rosa ×\u00a01');
});
