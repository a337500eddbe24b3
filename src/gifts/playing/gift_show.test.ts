import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { LiveMessage } from '../../people/live_message.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { person } from '../../testing/fake_live.ts';
import { colouredPicture, webpFile } from '../../testing/webp_file.ts';
import { ValueNotifier } from '../../toolkit/notifier.ts';
import { GiftPlaybackQueue } from './gift_queue.ts';
import { GiftShow } from './gift_show.ts';

/** Decoding is slow while many tests run. */
const patience = 12_000;
const size = { width: 8, height: 4 };
const film = { format: 'webp', url: `/api/v1/gift-assets/${'a'.repeat(64)}` };

let queue: GiftPlaybackQueue;
let place: ValueNotifier<boolean>;
let show: GiftShow;

beforeEach(async () => {
  const pictures = await Promise.all(['#f00d', '#00fd'].map((colour) => colouredPicture(8, 4, colour)));
  const file = webpFile({ ...size, frames: pictures.map((picture) => ({ ...size, duration: 100, picture })) });
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response(file));
  queue = new GiftPlaybackQueue(() => {});
  place = new ValueNotifier(true);
  const { api } = new FakeBackend().session();
  show = new GiftShow({ api, queue, source: place, showsGifts: () => place.value, hearsGifts: () => false });
});
afterEach(() => {
  show.dispose();
  vi.restoreAllMocks();
});

function give(id: string, gift: JsonMap = {}): void {
  const createdAt = new Date().toISOString();
  queue.observe(new LiveMessage({ id, type: 'gift', createdAt, gift, user: person('rui') }), true);
}
const shown = () => show.shown?.message.id;

test('a gift plays to its end, then the next one starts', async () => {
  give('1', { animation: film });
  give('2');
  await vi.waitFor(() => expect(shown()).toBe('1'), patience);
  // The component does this once its canvas is on the page.
  show.begin(show.shown!.animation!);
  await vi.waitFor(() => expect(shown()).toBe('2'), patience);
});

test("a gift that can't be loaded, or with reduced motion, shows a banner instead", async () => {
  give('1', { animation: { ...film, url: 'https://elsewhere.test/film' } });
  await vi.waitFor(() => expect(shown()).toBe('1'), patience);
  expect(show.shown?.animation).toBeUndefined();
  await vi.waitFor(() => expect(queue.current).toBeUndefined(), patience);

  give('2', { animation: film });
  await vi.waitFor(() => expect(shown()).toBe('2'), patience);
  show.adapt({ isVisible: true, isStill: true });
  await vi.waitFor(() => expect(show.shown).toMatchObject({ message: { id: '2' }, animation: undefined }), patience);
});

test('reduced motion also applies to a gift that is still loading', async () => {
  give('1', { animation: film });
  show.adapt({ isVisible: true, isStill: true });
  await vi.waitFor(() => expect(show.shown).toMatchObject({ message: { id: '1' }, animation: undefined }), patience);
});

test("gifts that arrive while they can't be seen are not queued", async () => {
  give('1');
  give('2');
  await vi.waitFor(() => expect(shown()).toBe('1'));
  show.adapt({ isVisible: false, isStill: false });
  expect([show.shown, queue.isIdle]).toEqual([undefined, true]);
  show.adapt({ isVisible: true, isStill: false });
  place.value = false;
  give('3');
  place.value = true;
  give('4');
  await vi.waitFor(() => expect(shown()).toBe('4'));
});
