/*
 * Checks how a film sheet loads and cuts out its frames, and where the creature of a bubble is
 * placed. The first two tests replace fetch with responses made on canvases and then read single
 * pixels; the last one compares plain numbers. In the first test the sheet's response is held
 * back, so that the poster can be observed before it.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { FilmSheet } from './film_sheet.ts';
import { svipApprovedOrnamentRect } from './levels_7_to_10_bubbles.ts';

afterEach(() => vi.restoreAllMocks());

/**
 * Gives 5 to 105 for the eleven frames. Even frame 0 differs from the 0 of an empty canvas.
 */
const shadeOf = (frame: number) => 10 * frame + 5;

/** Eleven frames in different greys, surrounded by red. */
async function packedSheet(): Promise<Blob> {
  // Eight cells per row of 20 by 10 pixels plus a gutter of 2 on every side, hence 24 by 14.
  const canvas = new OffscreenCanvas(8 * 24, 2 * 14);
  const context = canvas.getContext('2d')!;
  // A grey has three equal channels, so any red that leaks in from the gutter shows.
  context.fillStyle = '#f00';
  context.fillRect(0, 0, canvas.width, canvas.height);
  for (let frame = 0; frame < 11; frame++) {
    const shade = shadeOf(frame);
    context.fillStyle = `rgb(${shade} ${shade} ${shade})`;
    // Frame 9, for example, lies in column 1 of row 1, at x = 26 and y = 16.
    context.fillRect((frame % 8) * 24 + 2, Math.floor(frame / 8) * 14 + 2, 20, 10);
  }
  return canvas.convertToBlob();
}

test('shows the poster until the sheet is loaded; then cuts out each frame without its neighbours', async () => {
  const poster = new OffscreenCanvas(40, 20);
  const blue = poster.getContext('2d')!;
  blue.fillStyle = '#00f';
  blue.fillRect(0, 0, 40, 20);
  // Stays open until the test resolves it, which fixes the order of poster and sheet.
  const all = Promise.withResolvers<Response>();
  vi.spyOn(window, 'fetch').mockImplementation(async (address) =>
    address === '/all.png' ? all.promise : new Response(await poster.convertToBlob()),
  );
  const sheet = new FilmSheet({
    frames: '/all.png',
    poster: '/first.png',
    count: 11,
    width: 20,
    height: 10,
    gutter: 2,
  });
  const repaint = vi.fn();
  sheet.onChange(repaint);

  const canvas = Object.assign(document.createElement('canvas'), { width: 60, height: 10 });
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  const draw = (progress: number) => {
    context.clearRect(0, 0, 60, 10);
    sheet.draw(context, progress, { x: 0, y: 0, width: 60, height: 10 }, 'right');
    // The 20 by 10 frame fits the height of 10 and is aligned right, so it covers x from 40 to 59.
    // Pixel 39 has to stay empty; 40 and 59 are its outermost columns.
    return [39, 40, 59].map((x) => [...context.getImageData(x, 0, 1, 1).data].join(' '));
  };
  await expect.poll(() => repaint.mock.calls.length).toBe(1);
  expect(draw(0.5)).toEqual(['0 0 0 0', '0 0 255 255', '0 0 255 255']);
  all.resolve(new Response(await packedSheet()));
  await expect.poll(() => repaint.mock.calls.length).toBe(2);
  // Progress outside the range stays at the first or last frame, and 1 does not go past frame 10.
  // The 0.001 keeps rounding at the boundary from selecting frame 8.
  for (const [progress, frame] of [
    [-0.1, 0],
    [0, 0],
    [9 / 11 + 0.001, 9],
    [0.9999999, 10],
    [1, 10],
  ] as const) {
    const grey = `${shadeOf(frame)} ${shadeOf(frame)} ${shadeOf(frame)} 255`;
    expect(draw(progress), `at ${progress}`).toEqual(['0 0 0 0', grey, grey]);
  }
});

test('without a poster, still art comes from the sheet', async () => {
  const all = await packedSheet();
  // The poster fails with a 404, so a drawn pixel can come only from the sheet.
  vi.spyOn(window, 'fetch').mockImplementation(async (address) =>
    address === '/all.png' ? new Response(all) : new Response('', { status: 404 }),
  );
  const sheet = new FilmSheet({
    frames: '/all.png',
    poster: '/first.png',
    count: 11,
    width: 20,
    height: 10,
    gutter: 2,
  });
  const context = document.createElement('canvas').getContext('2d')!;
  sheet.onChange(() => sheet.draw(context, 0, { x: 0, y: 0, width: 20, height: 10 }));
  await expect.poll(() => context.getImageData(10, 5, 1, 1).data[0]).toBe(shadeOf(0));
});

test('the creature at the end of the bubble extends beyond it, and moves inwards if two lines of text leave space', () => {
  const place = (size: 'compact' | 'regular', height: number, lines: number, free = 0) => {
    const { x, y, width, height: tall } = svipApprovedOrnamentRect({ width: 200, height }, size, { lines, free });
    return { over: x + width - 200, width, top: y, tall };
  };
  // A single line ignores the free space, and the height follows the bubble: 62 + 2 = 64.
  expect(place('regular', 62, 1, 50)).toEqual({ over: 28, width: 76, top: -1, tall: 64 });
  expect(place('compact', 40, 1)).toEqual({ over: 21, width: 56, top: -1, tall: 42 });
  // Two lines move it by the free space minus 4, at most 8: here 29 - 8 = 21, and below, with 6
  // free, 29 - 2 = 27.
  expect(place('compact', 60, 2, 20)).toEqual({ over: 21, width: 64, top: 1, tall: 58 });
  expect(place('compact', 60, 2, 6).over).toBe(27);
  // Three lines use the long measures but are not moved, and the height stops at 76, centred at
  // (100 - 76) / 2 = 12.
  expect(place('regular', 100, 3, 20)).toEqual({ over: 39, width: 86, top: 12, tall: 76 });
});
