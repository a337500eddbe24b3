import { expect, test } from 'vitest';
import { OrvikNotice } from './orvik_notice.ts';

const unreadable = 'Consulte as recompensas do ranking na sua coleção.';
test.each([
  [{ rank: 3, diamonds: '12000', frameIds: ['gold', 'gold', 'star'] }, 'Posição 3 · Diamantes: 12.000 · Molduras: 2'],
  [{ rank: 1, diamonds: 0, frameIds: [] }, 'Posição 1 · Diamantes: 0 · Molduras: 0'],
  [{ rank: 31, diamonds: 0, frameIds: [] }, unreadable],
  [{ rank: 1, diamonds: '007', frameIds: [] }, unreadable],
  [{ rank: 1, diamonds: 1.5, frameIds: [] }, unreadable],
  [{ rank: 1, diamonds: 1, frameIds: ['gold', 'G1'] }, unreadable],
  [null, unreadable],
])('the text of a ranking reward with %o', (data, body) => {
  const notification = new OrvikNotice({ type: 'ranking.reward', title: 'x', body: 'y', data });
  expect(notification).toMatchObject({ title: 'Você conquistou uma posição no ranking', body });
});
