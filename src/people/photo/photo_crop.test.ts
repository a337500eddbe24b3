/*
 * Checks the selection geometry of `PhotoCrop`, first through the pure function `profileCropRect`,
 * then through drags, buttons and simulated pointer and wheel events. Expected values are source
 * squares in photo pixels, while pointer positions are fractions of the viewport.
 */
import { expect, test } from 'vitest';
import { PhotoCrop, profileCropRect } from './photo_crop.ts';
import { followGestures } from './photo_crop_gestures.ts';

const photo = { width: 2048, height: 1536 };
const cropOf = async (width: number, height: number) =>
  new PhotoCrop(await createImageBitmap(new ImageData(width, height)));

test.each([
  ['the whole height', { x: 1024, y: 768 }, 1, { x: 256, y: 0, side: 1536 }],
  ['a quarter of the height', { x: 1024, y: 768 }, 4, { x: 832, y: 576, side: 384 }],
  ['at most a fourfold zoom', { x: 1024, y: 768 }, 9, { x: 832, y: 576, side: 384 }],
  ['nothing outside of the photo', { x: -500, y: 5000 }, 2, { x: 0, y: 768, side: 768 }],
])('the selection shows %s', (_, center, zoom, square) => {
  // At zoom 4 the side is 1536 / 4 = 384, so x = 1024 - 192 = 832. In the last row, y is limited
  // to 1536 - 768 = 768.
  expect(profileCropRect(photo, center, zoom)).toEqual(square);
});

test('the photo follows the pointer, stops at its edge and turns back without delay', async () => {
  const crop = await cropOf(400, 200);
  const pointUnder = (x: number, y: number) => [
    crop.source.x + x * crop.source.side,
    crop.source.y + y * crop.source.side,
  ];
  // The held point is photo pixel (250, 100). At zoom 2 the side is 100, and that pixel must end
  // up in the middle of the viewport.
  const [held, move] = [pointUnder(0.75, 0.5), crop.hold({ x: 0.75, y: 0.5 })];
  move({ x: 0.5, y: 0.5 }, 2);
  expect(pointUnder(0.5, 0.5)).toEqual(held);

  // The drag asks for x = 1100, but the limit is 400 - 100 = 300. A drag back by 0.1 then gives
  // 290 at once, because the excess wasn't stored.
  crop.hold({ x: 0, y: 0 })({ x: -9, y: 0 });
  expect(crop.source.x).toBe(300);
  crop.hold({ x: 0, y: 0 })({ x: 0.1, y: 0 });
  expect(crop.source.x).toBe(290);
});

test('buttons move the photo by a tenth and stop at the edge', async () => {
  const crop = await cropOf(400, 200);
  crop.movePhoto(-1, 0);
  expect(crop.source).toEqual({ x: 120, y: 0, side: 200 });
  crop.setZoom(3.9);
  crop.setZoom(crop.zoom + 0.2);
  expect(crop.zoom).toBe(4);
  crop.recenter();
  expect(crop.source).toEqual({ x: 100, y: 0, side: 200 });
});

test('two fingers scale the photo, a remaining finger keeps moving it, and the wheel zooms at the pointer', async () => {
  const crop = await cropOf(400, 400);
  // Rounds, because the fractions of the viewport aren't exact in floating point.
  const seen = () => Object.values(crop.source).map(Math.round);
  const viewport = document.body.appendChild(document.createElement('div'));
  viewport.style.cssText = 'position: fixed; inset: 0; width: 200px; height: 200px';
  // `setPointerCapture` throws for simulated pointers.
  viewport.setPointerCapture = () => {};
  const stop = followGestures(viewport, crop);
  const touch = (type: string, pointerId: number, clientX: number, clientY = 100) =>
    viewport.dispatchEvent(new PointerEvent(type, { pointerId, clientX, clientY }));

  touch('pointerdown', 1, 80);
  touch('pointerdown', 2, 120);
  // The fingers spread from 0.2 to 0.4 of the viewport around the same middle, which doubles the
  // zoom and halves the side to 200.
  touch('pointermove', 1, 60);
  touch('pointermove', 2, 140);
  expect(seen()).toEqual([100, 100, 200]);
  touch('pointerup', 1, 60);
  // The remaining finger moves by 40 of 200 pixels in two steps of hold and drag: it is held again
  // at 0.7, so only the way to 0.8 counts, which is 20 photo pixels.
  touch('pointermove', 2, 160);
  expect(seen()).toEqual([80, 100, 200]);
  touch('pointerup', 2, 160);
  touch('pointermove', 2, 0);
  expect(seen()).toEqual([80, 100, 200]);

  crop.recenter();
  // The huge wheel step is limited to zoom 4. The top right corner of the photo stays under the
  // pointer, so x = 400 - 100 = 300.
  viewport.dispatchEvent(new WheelEvent('wheel', { deltaY: -1e4, clientX: 200, clientY: 0, cancelable: true }));
  expect(seen()).toEqual([300, 0, 100]);
  stop();
  viewport.remove();
});
