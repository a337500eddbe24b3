import { expect, test } from 'vitest';
import { ViewChoice } from './view_choice.ts';

test('stays with one view while the head rests between two, and fades quickly to the next one', () => {
  const turns = [-20, 0, 20];
  const choice = new ViewChoice();
  const seen = (turn: number, time: number) => choice.at(turns, turn, time).map(({ column, share }) => [column, share]);
  expect(seen(9, 5)).toEqual([[1, 1]]);
  // The head trembles around the middle between two views.
  expect(seen(11, 5.1)).toEqual([[1, 1]]);
  expect(seen(13, 6)).toEqual([
    [1, 1],
    [2, 0],
  ]);
  expect(seen(9, 6.5)).toEqual([[2, 1]]);
  // Beyond the last view, and from one end to the other.
  expect(seen(70, 7)).toEqual([[2, 1]]);
  expect(seen(-70, 8)[1]).toEqual([0, 0]);
  expect(seen(-70, 8.2)).toEqual([[0, 1]]);
});
