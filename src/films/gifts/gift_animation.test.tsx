import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { rectShape, svgaFile } from '../../testing/svga_file.ts';
import { colouredPicture, webpFile } from '../../testing/webp_file.ts';
import { GiftAnimation } from './gift_animation.ts';

const size = { width: 8, height: 4 };
const frameTime = 200;

let room: HTMLElement;
let animation: GiftAnimation | undefined;

beforeEach(() => {
  room = document.createElement('div');
  room.style.cssText = 'position: relative; width: 80px; height: 80px';
  document.body.append(room);
});

afterEach(() => {
  animation?.dispose();
  room.remove();
});

/** One red frame, then one blue frame. */
const makeFile = {
  async webp() {
    const pictures = await Promise.all(['#f00d', '#00fd'].map((colour) => colouredPicture(8, 4, colour)));
    return webpFile({ ...size, frames: pictures.map((picture) => ({ ...size, duration: frameTime, picture })) });
  },
  svga() {
    const frames = [
      [1, 0, 0],
      [0, 0, 1],
    ].map((colour) => ({ alpha: 1, shapes: [rectShape(0, 0, 8, 4, colour)] }));
    return svgaFile({ ...size, fps: 1_000 / frameTime, frames: 2, sprites: [{ frames }] });
  },
};

function seenColour(): string {
  const canvas = room.querySelector('canvas');
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  if (canvas) context.drawImage(canvas, 0, 0, 1, 1);
  const [red, , blue, alpha] = context.getImageData(0, 0, 1, 1).data;
  return alpha! < 200 ? 'nothing' : red! > blue! ? 'red' : 'blue';
}

test.each(['webp', 'svga'] as const)('a gift in %s is shown frame by frame and plays once', async (format) => {
  animation = await GiftAnimation.decode(format, await makeFile[format]());
  expect(animation.info).toMatchObject({ ...size, duration: 2 * frameTime });
  const remove = animation.show(room);
  await vi.waitFor(() => expect(room.querySelector('canvas')?.getBoundingClientRect().height).toBe(40));

  const seen: string[] = [];
  const onStart = vi.fn();
  const startedAt = performance.now();
  await new Promise<void>((resolve, reject) => {
    const watch = setInterval(() => {
      if (seenColour() !== seen.at(-1)) seen.push(seenColour());
    }, 10);
    const onEnd = () => {
      clearInterval(watch);
      resolve();
    };
    animation!.play({ onStart, onEnd, onFailure: () => reject(new Error('failed')) });
  });
  expect(performance.now() - startedAt).toBeGreaterThanOrEqual(2 * frameTime - 10);
  expect(onStart).toHaveBeenCalledTimes(1);
  expect(seen.filter((entry) => entry !== 'nothing')).toEqual(['red', 'blue']);
  remove();
  expect(room.querySelector('canvas')).toBeNull();
});
