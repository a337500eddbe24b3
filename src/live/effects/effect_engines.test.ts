import { afterEach, expect, test, vi } from 'vitest';
import {
  availableEffectProviders,
  chooseEffectProvider,
  effectCatalogPath,
  effectIdAllowed,
} from './effect_engines.ts';
import { fetchEffectFile } from './effect_file.ts';

afterEach(() => {
  vi.restoreAllMocks();
  window.orvikHost = undefined;
});

const none = [{ id: 'none', name: 'Sem efeito' }];
const open = { provider: 'open', enabled: true, ready: true, effects: none };

test.each([
  ['a catalog that is an engine itself', open, ['open']],
  ['only the first one of each name', { availableProviders: [open, { ...open, assetBase: 'second' }] }, ['open']],
  ['none without the effect that removes the others', { ...open, effects: [{ id: 'crown' }] }, []],
  [
    'none that is disabled, not ready or unknown',
    { availableProviders: [{ ...open, enabled: false }, { ...open, ready: 'true' }, { ...open, provider: 'x' }, 7] },
    [],
  ],
])('engines that can be used: %s', (_name, catalog, expected) => {
  const providers = availableEffectProviders(catalog);
  expect(providers.map(({ provider }) => provider)).toEqual(expected);
  expect(providers[0]?.assetBase ?? '').toBe('');
});

test('browsers without `VideoFrame` can’t use our own engine', () => {
  vi.stubGlobal('VideoFrame', undefined);
  const providers = availableEffectProviders({ availableProviders: [open, { ...open, provider: 'deepar' }] });
  vi.unstubAllGlobals();
  expect(providers.map(({ provider }) => provider)).toEqual(['deepar']);
});

test('keeps the current engine, or chooses the first one', () => {
  const providers = availableEffectProviders({ availableProviders: [open, { ...open, provider: 'deepar' }] });
  expect(chooseEffectProvider(providers, 'deepar')?.provider).toBe('deepar');
  expect(chooseEffectProvider(providers, 'gone')?.provider).toBe('open');
});

test('accepts only listed ids with a safe format', () => {
  const ids = ['a_1', 'Crown', '../x', `a${'b'.repeat(50)}`];
  const provider = { effects: ids.map((id) => ({ id, name: '', category: undefined, file: '' })) };
  expect([...ids, 'unlisted'].filter((id) => effectIdAllowed(provider, id))).toEqual(['a_1']);
});

test.each([
  ['com.orvik.live', '&appId=com.orvik.live'],
  ['orvik', ''],
  [`a.${'b'.repeat(199)}`, ''],
  ['a.b&admin=1', ''],
])('only valid package names are sent to the back-end: %s', async (name, query) => {
  window.orvikHost = { invoke: async () => name };
  expect(await effectCatalogPath()).toBe(`/live-effects?platform=android${query}`);
});

const fileOf = (file: string) => {
  const effects = [{ id: 'mask', name: '', category: undefined, file }];
  return fetchEffectFile({ provider: 'deepar', effects, assetBase: '/effects/' }, 'mask', 'https://api.test');
};

test.each(['.hidden.deepar', 'a..b.deepar', 'mask.zip', 'a/b.deepar'])('%s is never requested', async (file) => {
  const asked = vi.spyOn(window, 'fetch');
  await expect(fileOf(file)).rejects.toThrow('Arquivo inválido.');
  expect(asked).not.toHaveBeenCalled();
});

test('returns an engine’s file completely, or rejects', async () => {
  const response = vi.spyOn(window, 'fetch');
  response.mockResolvedValueOnce(new Response('mask'));
  expect(await (await fileOf('mask.deepar')).text()).toBe('mask');
  expect(String(response.mock.calls[0]![0])).toBe('https://api.test/effects/mask.deepar');
  response.mockResolvedValueOnce(new Response(null, { status: 302 }));
  await expect(fileOf('mask.deepar')).rejects.toThrow('Efeito indisponível.');
  response.mockResolvedValueOnce(new Response(new Uint8Array(20 * 1024 * 1024 + 1)));
  await expect(fileOf('mask.deepar')).rejects.toThrow('Efeito muito grande.');
});
