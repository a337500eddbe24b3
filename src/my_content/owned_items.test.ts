import { afterEach, expect, test } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { OwnedItems } from './owned_items.ts';

const soon = new Date(Date.now() + 86_400_000).toISOString();
const past = new Date(Date.now() - 1000).toISOString();

const frames = [
  { id: 'essential', name: 'Essencial', owned: true, equipped: false },
  { id: 'dragon', name: 'Dragão de jade', owned: true, equipped: true, expiresAt: soon },
  { id: 'lion', name: 'Leão soberano', owned: true, expiresAt: past },
  { id: 'ocean', name: 'Reino dos mares', owned: false },
];
const memberFrame = { id: 'svip-2', name: 'SVIP 2', source: 'svip', owned: true, equipped: true, expiresAt: soon };
const shopBubble = { id: 'halloween-simple', name: 'Halloween', owned: true, enabled: true, permanent: true };
const member = {
  enabled: true,
  activeLevel: 2,
  equippedLevel: 2,
  styles: [
    { level: 1, expiresAt: soon },
    { level: 2, expiresAt: soon },
    { level: 3, expiresAt: past },
  ],
  preferences: { anonymousRanking: true },
};

let content: OwnedItems | undefined;
afterEach(() => content?.dispose());

async function open(responses: { svip?: JsonMap; bubbles?: JsonMap[]; entrances?: JsonMap[] } = {}) {
  const backend = new FakeBackend()
    .on('GET', '/frames', () => ({ items: responses.svip ? [memberFrame, ...frames] : frames }))
    .on('GET', '/svip', () => responses.svip ?? { enabled: false })
    .on('GET', '/bubbles', () => ({ items: responses.bubbles ?? [] }))
    .on('GET', '/entries', () => ({ items: responses.entrances ?? [] }));
  const session = backend.session();
  content = new OwnedItems(session);
  await expect.poll(() => content!.items).toBeDefined();
  return { backend, session, content };
}

const shown = ({ items }: OwnedItems) => items?.map(({ key, inUse }) => (inUse ? `[${key}]` : key));

test('lists owned items that have not expired, and which of them are worn', async () => {
  const { content } = await open();
  expect(shown(content)).toEqual(['frame-essential', '[frame-dragon]']);
  content.choose('badges');
  expect(content.section).toBe('frames');
  content.choose('entrances');
  expect(shown(content)).toEqual([]);
});

test('the frame of the membership hides the chosen one until the user puts that on, and a bought bubble replaces that of the membership', async () => {
  const { backend, content } = await open({ svip: member, bubbles: [{ ...shopBubble, equipped: true }] });
  expect(shown(content)).toEqual(['frame-essential', 'frame-dragon', 'svip-frame-1', '[svip-frame-2]']);
  content.choose('bubbles');
  expect(shown(content)).toEqual([
    'bubbles-default',
    '[shop-bubble-halloween-simple]',
    'bubbles-svip-1',
    'bubbles-svip-2',
  ]);

  backend.on('POST', '/frames/:id/equip', () => ({ items: frames }));
  backend.on('PUT', '/svip/preferences', ({ body }) => ({ ...member, preferences: body }));
  content.choose('frames');
  await content.wear(content.items![1]!);
  expect(backend.sent('PUT', '/svip/preferences')[0]!.body).toEqual({
    styleLevel: 2,
    anonymousRanking: true,
    friendsOnly: false,
    showAvatarFrame: false,
  });
  expect(shown(content)).toEqual(['frame-essential', '[frame-dragon]', 'svip-frame-1', 'svip-frame-2']);
});

test('an entrance from the shop and one of the membership replace each other', async () => {
  const car = { id: 'blue-neon', name: 'Neon azul', owned: true, enabled: true, expiresAt: soon };
  const { backend, content } = await open({ svip: member, entrances: [car, { ...car, id: 'other', owned: false }] });
  const worn = () => content.items!.find(({ inUse }) => inUse)!.key;
  content.choose('entrances');
  expect(shown(content)).toEqual([
    'entrances-default',
    'shop-entrance-blue-neon',
    'entrances-svip-1',
    '[entrances-svip-2]',
  ]);
  backend.on('PUT', '/entries/equipment', ({ body }) => ({ items: [{ ...car, equipped: body!.id === car.id }] }));
  await content.wear(content.items![1]!);
  expect(worn()).toBe('shop-entrance-blue-neon');
  backend.on('PUT', '/svip/preferences', () => member);
  await content.wear(content.items![3]!);
  expect(worn()).toBe('entrances-svip-2');
});

test('a choice that fails changes nothing and shows an error', async () => {
  const { backend, content } = await open();
  backend.on('POST', '/frames/:id/equip', () => {
    throw backend.offline();
  });
  await content.wear(content.items![0]!);
  expect(shown(content)).toEqual(['frame-essential', '[frame-dragon]']);
  expect(content.error).toBe('Não foi possível aplicar. Atualize e tente novamente.');
});

test('a response for a user who has signed out is dropped', async () => {
  const { backend, session, content } = await open();
  let respond = (_: JsonMap) => {};
  backend.on('POST', '/frames/:id/equip', () => new Promise<JsonMap>((resolve) => (respond = resolve)));
  const worn = content.wear(content.items![0]!);
  await expect.poll(() => backend.sent('POST', '/frames/:id/equip').length).toBe(1);
  session.phase = 'anonymous';
  respond({ items: [] });
  await worn;
  expect(shown(content)).toEqual(['frame-essential', '[frame-dragon]']);
});

test('a choice made in another tab is not undone by the next change here', async () => {
  const { backend, content } = await open({ svip: member });
  backend
    .on('GET', '/svip', () => ({ ...member, preferences: { anonymousRanking: false } }))
    .on('PUT', '/svip/preferences', () => member);
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.poll(() => content.loading).toBe(false);
  content.choose('bubbles');
  await content.wear(content.items!.find(({ key }) => key === 'bubbles-svip-1')!);
  expect(backend.sent('PUT', '/svip/preferences')[0]!.body).toMatchObject({ anonymousRanking: false });
});
