/*
 * Builds a small animated WebP in memory, decodes it and plays it in real time, checking the
 * reported size and duration and the order of the callbacks.
 */
import { expect, test, vi } from 'vitest';
import { colouredPicture, webpFile } from '../../../testing/webp_file.ts';
import { GiftAnimation } from './gift_animation.ts';

/** A red, then a blue picture of 8 × 4. */
async function redAndBlue() {
  const size = { width: 8, height: 4 };
  // Two frames of 150 ms make the 300 ms that the test expects. The fourth digit of each colour is
  // its opacity, about half.
  const pictures = await Promise.all(['#f008', '#00f8'].map((colour) => colouredPicture(8, 4, colour)));
  return webpFile({ ...size, frames: pictures.map((picture) => ({ ...size, duration: 150, picture })) });
}

test('an animated WebP plays once, each frame for its time', async () => {
  const animation = await GiftAnimation.decode('webp', await redAndBlue());
  expect(animation.info).toMatchObject({ width: 8, height: 4, duration: 300 });
  const happened: string[] = [];
  const startedAt = performance.now();
  animation.play({
    onStart: () => happened.push('start'),
    onEnd: () => happened.push('end'),
    onFailure: () => happened.push('failure'),
  });
  await vi.waitFor(() => expect(happened).toEqual(['start', 'end']), 3_000);
  // The bound is a little below 300 ms to tolerate timer inaccuracy, but far above the 150 ms of a
  // single frame.
  expect(performance.now() - startedAt).toBeGreaterThan(280);
  animation.dispose();
});
