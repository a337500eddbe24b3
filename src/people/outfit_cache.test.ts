import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { holdTime, pass, settle } from '../testing/fake_live.ts';
import { Outfit } from './outfit.ts';
import { OutfitCache } from './outfit_cache.ts';
import { WornOutfit } from './worn_outfit.ts';

const in90Seconds = '2026-12-30T12:01:30Z';
const past = '2026-12-30T11:00:00Z';

beforeEach(() => holdTime('2026-12-30T12:00:00Z'));
afterEach(() => void vi.useRealTimers());

function frames(worn: Record<string, unknown> = {}) {
  const backend = new FakeBackend();
  const api = backend.session().api;
  backend.on('GET', '/users/frames', () => ({ frames: worn }));
  const asked = () => backend.sent('GET', '/users/frames').map(({ query }) => query.get('ids')!.split(','));
  const wornBy = async (userId: string) => {
    const response = OutfitCache.load(api, userId);
    await pass(20);
    return (await response)?.frame.id;
  };
  return { backend, api, asked, wornBy, worn };
}

test('lookups at the same time are sent in batches of 50, and a response is fresh for 25 seconds', async () => {
  const { api, asked } = frames();
  const people = Array.from({ length: 120 }, (_, index) => `p${index}`);
  for (const person of [...people, ...people]) void OutfitCache.load(api, person);
  await pass(60);
  expect(asked().map((ids) => ids.length)).toEqual([50, 50, 20]);
  await pass(24_900);
  void OutfitCache.load(api, 'p0');
  await pass(40);
  expect(asked().length).toBe(3);
  void OutfitCache.load(api, 'p0');
  await pass(40);
  expect(asked().at(-1)).toEqual(['p0']);
});

test("disabled and expired frames aren't shown; a failed request changes nothing", async () => {
  const later = { expiresAt: in90Seconds };
  const { backend, wornBy } = frames({
    'a/b': { id: 'plain' },
    off: { id: 'off', enabled: false, svip: later },
    old: { id: 'old', expiresAt: past },
    member: { id: 'member', expiresAt: past, svip: later },
    talker: { id: 'talker', expiresAt: past, chatBubble: { permanent: true } },
  });
  const people = ['a/b', 'off', 'old', 'member', 'talker', 'constructor'];
  const worn = await Promise.all(people.map(wornBy));
  expect(worn).toEqual(['plain', undefined, undefined, 'member', 'talker', undefined]);
  backend.on('GET', '/users/frames', () => {
    throw backend.refuse(500);
  });
  await pass(25_000);
  expect(await wornBy('a/b')).toBe('plain');
  // Also after a second `invalidate()` in a row.
  for (let turn = 0; turn < 2; turn++) {
    OutfitCache.invalidate();
    expect(await wornBy('a/b')).toBe('plain');
  }
  expect(await wornBy('new')).toBeUndefined();
  await pass(90_000);
  expect(await wornBy('member')).toBeUndefined();
});

test("frames from a room's data save a request, but never replace a response", async () => {
  const { api, asked, wornBy } = frames({ ana: { id: 'answered' } });
  const told = new Outfit({ id: 'told' });
  OutfitCache.prime(api, 'ana', told);
  expect(OutfitCache.known(api, 'ana')?.outfit).toBe(told);
  expect([await wornBy('ana'), asked().length]).toEqual(['told', 0]);
  const revision = OutfitCache.revision.value;
  OutfitCache.invalidate();
  expect(OutfitCache.revision.value).toBe(revision + 1);
  expect(await wornBy('ana')).toBe('answered');
  OutfitCache.prime(api, 'ana', told);
  expect(await wornBy('ana')).toBe('answered');

  // The cache keeps the 200 newest entries.
  for (let index = 0; index < 200; index++) OutfitCache.prime(api, `p${index}`, undefined);
  expect(OutfitCache.known(api, 'ana')).toBeUndefined();
  expect(OutfitCache.known(api, 'p0')).toBeDefined();
});

test('a visible frame disappears when it expires, follows every change, and leaves no timer behind', async () => {
  const { api, asked, worn } = frames({ ana: { id: 'short', expiresAt: in90Seconds } });
  const shown = new WornOutfit(api, 'ana');
  const stop = shown.watch(() => true);
  await pass(20);
  expect(shown.frame?.id).toBe('short');
  await pass(89_000);
  expect(shown.frame?.id).toBe('short');
  await pass(1_000);
  expect(shown.frame).toBeUndefined();

  worn.ana = { id: 'next' };
  await pass(30_020);
  expect(shown.frame?.id).toBe('next');
  worn.ana = { id: 'other' };
  OutfitCache.invalidate();
  await pass(20);
  expect(shown.frame?.id).toBe('other');

  const before = asked().length;
  stop();
  OutfitCache.invalidate();
  await settle();
  expect([vi.getTimerCount(), asked().length]).toEqual([0, before]);
});

test('a frame from a live is shown at once without a request; if the live sends no bubble, the known one stays', async () => {
  const chatBubble = { id: 'golden-dragon', permanent: true };
  const { api, asked } = frames({ ana: { id: 'old', chatBubble } });
  const shown = new WornOutfit(api, 'ana');
  const stop = shown.watch(() => true);
  await pass(20);
  const heard = vi.fn();
  shown.subscribe(heard);
  OutfitCache.update(api, 'ana', new Outfit({ id: 'old', chatBubble }));
  expect(heard).not.toHaveBeenCalled();

  OutfitCache.update(api, 'ana', new Outfit({ id: 'new' }));
  expect([shown.frame?.id, shown.decoration.shopBubble?.id]).toEqual(['new', chatBubble.id]);
  OutfitCache.update(api, 'ana', new Outfit({ id: 'new', chatBubble: null }));
  expect(shown.decoration.shopBubble).toBeUndefined();
  await pass(20_000);
  expect([heard.mock.calls.length, asked().length]).toEqual([2, 1]);
  stop();
});

test('a change in a live is newer than a response that was already on its way', async () => {
  const { api, backend } = frames({ ana: { id: 'old' } });
  const shown = new WornOutfit(api, 'ana');
  const stop = shown.watch(() => true);
  await pass(26_000);
  const response = Promise.withResolvers<JsonMap>();
  backend.on('GET', '/users/frames', () => response.promise);
  void shown.load();
  await pass(20);
  OutfitCache.update(api, 'ana', new Outfit({ id: 'new' }));
  response.resolve({ frames: { ana: { id: 'old' } } });
  await settle();
  expect(shown.frame?.id).toBe('new');
  stop();
});
