import { expect, test } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { RankingEntry } from './ranking_entry.ts';

const user = { id: 'bia', displayName: 'Bia', avatarUrl: '/bia.svg' };
const read = (json: JsonMap) => new RankingEntry(json, 'orvikcoins');

test.each<[JsonMap]>([
  [{ user, anonymous: true, frame: { id: 'lion', svip: { level: 7 } }, svip: { level: 4 } }],
  [{ user: { ...user, id: '' }, frame: { id: 'lion' }, svip: { level: 4 } }],
])('an anonymous entry contains no identity: %o', (json) => {
  const { id, displayName, avatarUrl, frame, name, badge } = read(json);
  expect([id, displayName, avatarUrl, frame]).toEqual(Array(4).fill(undefined));
  expect(name).toBe('Usuário oculto');
  expect(badge).toEqual({ level: 4, benefits: { title: true, nickname: false } });
});

test.each<[JsonMap, string]>([
  [{ score: '90071992547409931.50' }, '90.071.992.547.409.931,5 OrvikCoins'],
  [{ diamonds: 900, scoreUnit: 'diamonds' }, '900 diamantes'],
  [{ score: '12.5', scoreUnit: 'points' }, '12,5 diamantes'],
  [{ score: -3 }, '0 OrvikCoins'],
  [{ score: '1e9' }, '0 OrvikCoins'],
  [{ score: true }, '0 OrvikCoins'],
  [{}, '0 OrvikCoins'],
])('the score of %o is %s', (json, spoken) => {
  expect(read({ user, ...json }).scoreSemantics).toBe(spoken);
});

test('the level is taken from the frame if the entry has none, and limited to the existing levels', () => {
  const levels = [
    { frame: { svip: { level: 12 } } },
    { frame: { svip: { level: 3 } }, svip: {} },
    { svip: { level: -3 } },
  ];
  expect(levels.map((json) => read({ user, ...json }).level)).toEqual([10, 0, 0]);
});
