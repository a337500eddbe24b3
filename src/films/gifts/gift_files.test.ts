import { afterEach, beforeEach, expect, type MockInstance, test, vi } from 'vitest';
import { LiveGift } from '../../gifts/live_gift.ts';
import { svgaFile } from '../../testing/svga_file.ts';
import { GiftAssetLoader } from './gift_files.ts';

const megabyte = 1024 * 1024;
const path = (digit: string) => `/api/v1/gift-assets/${digit.repeat(64)}`;
const rose = path('a');

let loader: GiftAssetLoader;
let fetched: MockInstance<typeof fetch>;

beforeEach(() => {
  loader = new GiftAssetLoader('https://orvik.test');
  fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response(new Uint8Array(10)));
});

afterEach(() => {
  loader.dispose();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test.each([
  `https://outro.test${rose}`,
  `https://orvik.test:8443${rose}`,
  `http://orvik.test${rose}`,
  `//outro.test${rose}`,
  path('A'),
  `${rose}/`,
  `${rose}?x=1`,
  `${rose}?`,
  `${rose}#`,
  '/api/v1/gift-assets/../wallet',
])('refuses to load %s', async (url) => {
  await expect(loader.bytes(url)).rejects.toThrow('Origem de presente inválida.');
  expect(fetched).not.toHaveBeenCalled();
});

const declared = (length: number) => new Response(new Uint8Array(10), { headers: { 'Content-Length': `${length}` } });

test.each<[string, () => Response, string | undefined]>([
  ['exactly as large as allowed', () => new Response(new Uint8Array(10)), undefined],
  ['larger than allowed', () => new Response(new Uint8Array(11)), 'Limite do presente excedido.'],
  ['declared as too large', () => declared(11), 'Não foi possível carregar o presente.'],
  ['missing', () => new Response('', { status: 404 }), 'Não foi possível carregar o presente.'],
  // With `redirect: 'manual'`, a redirect looks like this.
  ['redirected', () => Response.error(), 'Não foi possível carregar o presente.'],
])('handles a file that is %s', async (_, respond, failure) => {
  fetched.mockImplementation(async () => respond());
  const bytes = loader.bytes(rose, { limit: 10 });
  if (failure) await expect(bytes).rejects.toThrow(failure);
  else expect((await bytes).length).toBe(10);
});

test('keeps the most recently used files, as many as fit', async () => {
  fetched.mockImplementation(async () => new Response(new Uint8Array(12 * megabyte)));
  const load = (...names: string[]) =>
    names.reduce((before, name) => before.then(() => loader.bytes(path(name)).then(() => {})), Promise.resolve());
  await load('a', 'b', 'a', 'c');
  fetched.mockClear();
  await load('a', 'c');
  expect(fetched).not.toHaveBeenCalled();
  await expect(loader.bytes(path('a'), { limit: megabyte })).rejects.toThrow('Presente muito grande.');
  await load('b');
  expect(fetched).toHaveBeenCalledTimes(1);
});

test('a download ends when it is aborted or takes too long', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  const requests: AbortSignal[] = [];
  fetched.mockImplementation((_, options) => {
    const signal = options!.signal!;
    requests.push(signal);
    return new Promise((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)));
  });
  const gone = new AbortController();
  const unwanted = loader.bytes(rose, { signal: gone.signal });
  gone.abort(new Error('gone'));
  await expect(unwanted).rejects.toThrow('gone');

  const slow = expect(loader.bytes(rose)).rejects.toMatchObject({ name: 'TimeoutError' });
  await vi.advanceTimersByTimeAsync(12_000);
  await slow;

  const last = loader.bytes(rose);
  loader.dispose();
  await expect(last).rejects.toThrow('closed');
  await expect(loader.bytes(rose)).rejects.toThrow('closed');
  expect(requests.map((signal) => signal.aborted)).toEqual([true, true, true]);
});

test('a refused WebP is replaced by the SVGA of the same gift', async () => {
  const svga = await svgaFile({ width: 6 });
  fetched.mockImplementation(async (url) => new Response(url === `https://orvik.test${rose}` ? svga : 'RIFF'));
  const webp = { format: 'webp', url: path('b') };
  const gift = new LiveGift({ animation: { format: 'svga', url: rose }, animationVariants: { webp } });
  const animation = await loader.load(gift);
  expect(animation.info.width).toBe(6);
  animation.dispose();
  await expect(loader.load(new LiveGift({ animation: webp }))).rejects.toThrow();
});

test("a gift is silent if its sound can't be loaded", async () => {
  expect(await loader.loadSound(new LiveGift({}))).toBeUndefined();
  expect(await loader.loadSound(new LiveGift({ audio: { url: 'https://outro.test/a.mp3' } }))).toBeUndefined();
  const audio = { url: rose, mimeType: 'audio/ogg' };
  expect(await loader.loadSound(new LiveGift({ audio }))).toMatchObject({ mimeType: 'audio/ogg', delay: 0 });
});
