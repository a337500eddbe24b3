import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test, vi } from 'vitest';
import { NavigatorView, PageNavigator } from './navigator.tsx';
import { PaintedCanvas } from './painting.tsx';
import { pause } from './pause.ts';

let root: Root;
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
});

/** Shows an animated painter, and records the `progress` of each call. */
function show(top = 0) {
  const progress: number[] = [];
  const painter = {
    margin: 10,
    overhang: { right: 30 },
    paint: vi.fn((context: CanvasRenderingContext2D, width: number, height: number, moment: number) => {
      progress.push(moment);
      context.fillRect(-10, -10, width + 40, height + 20);
    }),
  };
  const navigator = new PageNavigator({
    generate: (name) => ({
      name,
      transition: 'none',
      render: () => (
        <div style={{ paddingTop: top }}>
          <PaintedCanvas painter={painter} width={40} height={30} clock={1000} />
        </div>
      ),
    }),
  });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(<NavigatorView navigator={navigator} renderFailure={() => null} />);
  return { navigator, progress };
}

test('art extends beyond its box; its animation pauses while another page covers it, and then continues', async () => {
  const { navigator, progress } = show();
  await expect.poll(() => progress.length).toBeGreaterThan(5);
  const canvas = document.querySelector('canvas')!;
  expect(canvas.parentElement!.offsetHeight).toBe(30);
  expect([canvas.offsetWidth, canvas.offsetHeight]).toEqual([80, 50]);
  const data = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height).data;
  expect([data[3], data.at(-1)]).toEqual([255, 255]);

  void navigator.push({ render: () => null, transition: 'none' });
  await pause(200);
  const frames = progress.length;
  const stoodAt = progress.at(-1)!;
  await pause(200);
  expect(progress.length).toBe(frames);
  navigator.pop();
  await expect.poll(() => progress.length).toBeGreaterThan(frames);
  expect(progress[frames]! - stoodAt).toBeLessThan(0.11);
});

test('art outside of the visible area is painted once', async () => {
  const { progress } = show(5000);
  await expect.poll(() => progress.length).toBe(1);
  await pause(200);
  expect(progress).toEqual([0]);
});

test("art without the prop `clock` isn't animated", async () => {
  const progress: number[] = [];
  const painter = { paint: (_: unknown, _width: number, _height: number, moment: number) => progress.push(moment) };
  const draw = (clock?: number) =>
    root.render(<PaintedCanvas painter={painter} width={40} height={30} clock={clock} />);
  root = createRoot(document.body.appendChild(document.createElement('div')));
  draw(10_000);
  await expect.poll(() => progress.length).toBeGreaterThan(5);
  draw();
  await pause(200);
  expect(progress.at(-1)).toBeGreaterThanOrEqual(progress.at(-2)!);
});
