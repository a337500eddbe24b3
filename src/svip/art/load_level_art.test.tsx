/*
 * Checks that art which arrives late replaces what was painted before, although React renders only
 * once. The first test follows one painter through three states: plain red, the loaded blue, and
 * green once its sprites report a change. The second uses `SpriteAtlas` alone, with `fetch` mocked
 * for an address that has a picture and one that doesn't. Both tests compare pixels and count the
 * loads.
 */
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test, vi } from 'vitest';
import { PaintedCanvas, type Painter } from '../../toolkit/painting.tsx';
import { Mark } from '../mark.tsx';
import { latePainter } from './load_level_art.ts';
import { OnDemand } from './on_demand.ts';
import { SpriteAtlas } from './sprite_atlas.ts';

let root: Root | undefined;
afterEach(() => {
  root?.unmount();
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

const fill = (color: string, more: Partial<Painter> = {}): Painter => ({
  paint(context, width, height) {
    context.fillStyle = color;
    context.fillRect(0, 0, width, height);
  },
  ...more,
});

/**
 * Scales the picture down to a single pixel and returns its red, green and blue, such as `255 0
 * 0`, so canvases and images can be compared in the same way. Alpha is left out.
 */
function colorOf(picture: HTMLCanvasElement | HTMLImageElement): string {
  const context = Object.assign(document.createElement('canvas'), { width: 1, height: 1 }).getContext('2d')!;
  context.drawImage(picture, 0, 0, 1, 1);
  return [...context.getImageData(0, 0, 1, 1).data.slice(0, 3)].join(' ');
}

test('lazily loaded art replaces the plain one, both on canvases and in pictures, and its sprites do too', async () => {
  const code = Promise.withResolvers<Painter>();
  let spritesAreThere = () => {};
  let color = '#00f';
  const own: Painter = {
    // Reads `color` on each painting, so a later change shows only after a repaint.
    paint: (context, width, height) => fill(color).paint(context, width, height, 0),
    onChange(repaint) {
      // Chains the callbacks, so that one call of `spritesAreThere` repaints everything that has
      // registered so far.
      const before = spritesAreThere;
      spritesAreThere = () => {
        before();
        repaint();
      };
      return () => {};
    },
  };
  const load = vi.fn(() => code.promise);
  const painter = latePainter(new OnDemand(load), (art) => art, fill('#f00'));
  // Creating the painter mustn't load anything; the load starts with the first `onChange`.
  expect(load).not.toHaveBeenCalled();
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <div style={{ position: 'relative' }}>
      <PaintedCanvas painter={painter} width={10} height={10} />
      <Mark painter={painter} side={10} animate={false} />
    </div>,
  );
  const colors = () => [...document.querySelectorAll<HTMLCanvasElement>('canvas, img')].map(colorOf);
  await expect.poll(colors).toEqual(['255 0 0', '255 0 0']);
  code.resolve(own);
  await expect.poll(colors).toEqual(['0 0 255', '0 0 255']);
  color = '#0f0';
  spritesAreThere();
  await expect.poll(colors).toEqual(['0 255 0', '0 255 0']);
  expect(load).toHaveBeenCalledOnce();
});

test("an atlas is loaded once for all painters; a missing one isn't requested again", async () => {
  const sheet = Object.assign(document.createElement('canvas'), { width: 40, height: 20 });
  const context = sheet.getContext('2d')!;
  context.fillStyle = '#f00';
  context.fillRect(0, 0, 20, 20);
  context.fillStyle = '#00f';
  context.fillRect(20, 0, 20, 20);
  const picture = await new Promise<Blob | null>((resolve) => sheet.toBlob(resolve));
  // The answer for the missing file has status 200, so `readPicture` can only reject it by its
  // content type.
  const fetch = vi
    .spyOn(window, 'fetch')
    .mockImplementation(async (address) =>
      address === '/there.png'
        ? new Response(picture)
        : new Response('<!doctype html>', { headers: { 'content-type': 'text/html' } }),
    );
  const regions = { left: [0, 0, 20, 20], right: [20, 0, 40, 20] } as const;
  const there = new SpriteAtlas('/there.png', regions);
  const missing = new SpriteAtlas('/missing.png', regions);
  const repaints = [vi.fn(), vi.fn()];
  for (const repaint of repaints) there.onChange(repaint);
  const never = vi.fn();
  missing.onChange(never);
  for (const repaint of repaints) await expect.poll(() => repaint.mock.calls.length).toBe(1);

  const canvas = Object.assign(document.createElement('canvas'), { width: 5, height: 5 });
  const target = canvas.getContext('2d')!;
  const drawn = (atlas: SpriteAtlas<'left' | 'right'>) => {
    target.clearRect(0, 0, 5, 5);
    // The sprite is stored 20 and 10 pixels wide; for the wanted 5, `drawPiece` takes the 10.
    atlas.drawPiece(target, 'right', { x: 0, y: 0, width: 5, height: 5 });
    // The neighbouring sprite isn't visible at the edge.
    return [...target.getImageData(0, 2, 1, 1).data];
  };
  expect(drawn(there)).toEqual([0, 0, 255, 255]);
  expect(drawn(missing)).toEqual([0, 0, 0, 0]);
  // Listening again mustn't start another request, neither after a success nor after a failure.
  there.onChange(() => {});
  missing.onChange(never);
  // Leaves time for an unwanted request or repaint to happen before the calls are counted.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(never).not.toHaveBeenCalled();
  expect(fetch).toHaveBeenCalledTimes(2);
});
