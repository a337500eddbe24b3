import { expect, test } from 'vitest';
import { type Box, layOutLikes } from './like_places.ts';

const box = (left: number, top: number, width: number, height: number): Box => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
});
const page = { width: 390, height: 844 };
const stage = box(0, 0, 390, 844);
const wideStage = box(28, 60, 1000, 625);

test.each([
  [
    'a phone',
    page,
    { stage, header: box(0, 0, 390, 70), composer: box(0, 770, 390, 74) },
    [8, 78, 374, 684],
    [334, 714],
  ],
  // The chat field is beside the picture, the round buttons are on it.
  [
    'a wide page',
    { width: 1440, height: 900 },
    {
      stage: wideStage,
      header: box(28, 60, 1000, 90),
      composer: box(1050, 720, 320, 60),
      controlsRow: box(28, 609, 1000, 76),
    },
    [36, 158, 984, 441],
    [972, 551],
  ],
  ['nothing but the picture', page, { stage }, [8, 8, 374, 828], [334, 784]],
  // The keyboard leaves so little space that the header has a slot for the button.
  [
    'a slot on the picture',
    page,
    { stage, header: box(0, 0, 390, 120), likeSlot: box(300, 60, 48, 48), composer: box(0, 200, 390, 60) },
    [8, 120 + 80 / 12, 374, 80 - 80 / 6],
    [300, 60],
  ],
  ['a slot scrolled away', page, { stage, likeSlot: box(300, -60, 48, 48) }, [8, 8, 374, 828], [334, 784]],
  ['a header over everything', page, { stage, header: box(0, 0, 390, 900) }, [8, 844, 374, 0], [334, 788]],
  ['a picture of 10 pixels', page, { stage: box(100, 0, 10, 844) }, [105, 8, 0, 828], [54, 784]],
])('hearts and like button stay on the uncovered part of the picture: %s', (_, page, anchors, effects, [left, top]) => {
  const places = layOutLikes(page, anchors)!;
  const { effects: free } = places;
  const measured = [free.left, free.top, free.right - free.left, free.bottom - free.top];
  for (const [index, value] of effects.entries()) expect(measured[index]).toBeCloseTo(value);
  expect([places.action.left, places.action.top]).toEqual([left, top]);
});

test('without a visible picture there is no place for the like button, and a narrow page makes it narrower', () => {
  expect(layOutLikes(page, { header: stage })).toBeUndefined();
  expect(layOutLikes(page, { stage: box(0, 900, 390, 200) })).toBeUndefined();
  const { action } = layOutLikes({ width: 30, height: 400 }, { stage: box(0, 0, 30, 400) })!;
  expect([action.left, action.right]).toEqual([0, 30]);
});
