import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, type MockInstance, test, vi } from 'vitest';
import { AvatarFrame } from '../../people/avatar_frame.ts';
import { FramedAvatar } from '../../people/framed_avatar.tsx';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { rectShape, svgaFile } from '../../testing/svga_file.ts';

const api = new FakeBackend().api();
const still = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>';

let root: Root;
let place: HTMLElement;
let fetched: MockInstance<typeof fetch>;

beforeEach(async () => {
  const frames = [
    [1, 0, 0],
    [0, 0, 1],
  ].map((colour) => ({ alpha: 1, shapes: [rectShape(0, 0, 8, 8, colour)] }));
  const file = await svgaFile({ width: 8, height: 8, fps: 5, frames: 2, sprites: [{ frames }] });
  fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response(file));
  place = document.body.appendChild(document.createElement('div'));
  root = createRoot(place);
});
afterEach(() => {
  root.unmount();
  place.remove();
  vi.restoreAllMocks();
});

function show(animationUrl: string, people = 1): void {
  const frame = new AvatarFrame({ id: 'lion', animated: true, animationUrl, imageUrl: still });
  root.render(
    Array.from({ length: people }, (_, id) => (
      <FramedAvatar key={id} api={api} name={`P${id}`} frame={frame} size={40} animate />
    )),
  );
}
const moving = () => [...place.querySelectorAll('img')].filter(({ src }) => src.startsWith('blob:'));

test('all pictures with the same frame share one film, and show the still frame again when they are not visible', async () => {
  show('/assets/frames/shared.svga', 3);
  // biome-ignore lint/suspicious/noExplicitAny: not in this version of the type definitions
  const { ImageDecoder } = globalThis as any;
  await expect.poll(() => moving().length, { timeout: 10_000 }).toBe(3);
  expect(fetched).toHaveBeenCalledTimes(1);
  vi.restoreAllMocks();
  const film = await fetch(moving()[0]!.src);
  const decoder = new ImageDecoder({ data: film.body, type: 'image/png' });
  await decoder.completed;
  expect(decoder.tracks.selectedTrack).toMatchObject({ frameCount: 2, repetitionCount: Number.POSITIVE_INFINITY });
  const { image } = await decoder.decode({ frameIndex: 1 });
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.drawImage(image, 0, 0);
  expect([...context.getImageData(0, 0, 1, 1).data]).toEqual([0, 0, 255, 255]);
  expect(image.duration).toBe(200_000);

  place.style.cssText = 'position: fixed; top: 200vh';
  await expect.poll(() => moving().length).toBe(0);
});

test.each(['https://outro.test/assets/frames/a.svga', '/assets/frames/a.svga?x', '/assets/frames/A.svga', '/a.svga'])(
  'nothing is fetched from %s',
  async (url) => {
    const { takeFilm } = await import('./frame_films.ts');
    const film = takeFilm('https://orvik.test', url, 40);
    expect(await film.address).toBeUndefined();
    film.release();
    expect(fetched).not.toHaveBeenCalled();
  },
);
