import { afterEach, describe, expect, test, vi } from 'vitest';
import { OrvikLocale } from '../i18n/locale.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { Transport } from './http_transport.ts';
import type { JsonMap } from './json.ts';
import { PublicDemo } from './public_demo.ts';

const user = { id: 'ana', publicId: '1001', displayName: 'Ana', role: 'user' };

function signedIn(backend: FakeBackend) {
  const { api } = backend.session({ id: 'ana' });
  api.onSessionLost = vi.fn();
  api.onAccessReview = vi.fn();
  return api;
}

afterEach(() => vi.useRealTimers());

describe('a request', () => {
  test("sends the device's identity and, when authorised, the access token", async () => {
    const backend = new FakeBackend().on('POST', '/a', () => ({})).on('GET', '/b', () => undefined);
    const api = signedIn(backend);
    await api.initialize();
    await api.request('POST', '/a', { body: { name: 'Conceição' } });
    expect(await api.request('GET', '/b?x=1', { auth: false })).toEqual({});

    const [post, get] = backend.requests;
    expect(post!.body).toEqual({ name: 'Conceição' });
    expect(Object.fromEntries(post!.headers)).toEqual({
      accept: 'application/json',
      authorization: 'Bearer token',
      'content-type': 'application/json; charset=utf-8',
      'x-orvik-client': 'native',
      'x-orvik-device': 'android:test',
    });
    expect(get!.headers.has('authorization') || get!.headers.has('content-type')).toBe(false);
  });

  test('asks for the language that was chosen last, even before its translations are loaded', async () => {
    const backend = new FakeBackend().on('GET', '/a', () => ({}));
    const api = backend.api();
    const chosen = OrvikLocale.instance.setPreference('fr');
    await api.request('GET', '/a');
    await Promise.all([chosen, OrvikLocale.instance.setPreference('pt-BR')]);
    await api.request('GET', '/a');
    expect(backend.requests.map(({ headers }) => headers.get('Accept-Language'))).toEqual(['fr', 'pt-BR']);
  });

  const json = { 'Content-Type': 'application/json' };
  const unexpected = { source: 'O servidor enviou uma resposta inesperada. Tente novamente.', status: 0 };
  test.each([
    ['a list', () => new Response('[]', { headers: json }), unexpected],
    ['a page instead of JSON', () => new Response('<html>', { status: 500 }), unexpected],
    ['broken UTF-8', () => new Response(new Uint8Array([0x22, 0xff, 0x22]), { headers: json }), unexpected],
    [
      'an error without an object',
      () => Response.json({ error: 'no' }, { status: 422 }),
      { source: 'Não foi possível concluir a solicitação.', code: 'request_failed', status: 422 },
    ],
    [
      'an error with its text',
      () => Response.json({ error: { code: 'TOO_LOUD', message: 'Mais baixo.' } }, { status: 409 }),
      { message: 'Mais baixo.', code: 'TOO_LOUD', status: 409 },
    ],
  ])('a response with %s becomes an error with a text for the user', async (_, response, failure) => {
    const api = new FakeBackend().on('GET', '/a', response).api();
    await expect(api.request('GET', '/a')).rejects.toMatchObject(failure);
  });

  test('decodes the response with the charset that it names', async () => {
    const latin = new Uint8Array([...'{"name":"Jos'].map((c) => c.charCodeAt(0)).concat(0xe9, 0x22, 0x7d));
    const headers = { 'Content-Type': 'application/json; charset=ISO-8859-1' };
    const api = new FakeBackend().on('GET', '/a', () => new Response(latin, { headers })).api();
    expect(await api.request('GET', '/a')).toEqual({ name: 'José' });
  });

  test('times out after 15 seconds, also when the end of the response is missing', async () => {
    vi.useFakeTimers();
    const endless = new Response(new ReadableStream({ start: (stream) => stream.enqueue(new Uint8Array([0x7b])) }));
    const api = new FakeBackend().on('GET', '/a', () => endless).api();
    const request = expect(api.request('GET', '/a')).rejects.toMatchObject({
      source: 'A conexão demorou mais que o esperado. Tente novamente.',
      code: 'connection',
    });
    await vi.advanceTimersByTimeAsync(15_000);
    await request;
  });

  test('has a longer timeout when it uploads a photo', async () => {
    vi.useFakeTimers();
    const slow = () => new Promise((resolve) => setTimeout(resolve, 40_000, { arrived: true }));
    const api = new FakeBackend().on('POST', '/a', slow).api();
    const request = api.request('POST', '/a', { body: { photo: 'x'.repeat(2_000_000) } });
    await vi.advanceTimersByTimeAsync(40_000);
    expect(await request).toEqual({ arrived: true });
  });

  test("doesn't time out while its upload makes progress", async () => {
    vi.useFakeTimers();
    const transport = new Transport((_, { onProgress }) => {
      const moving = setInterval(() => onProgress!(0.5), 5000);
      setTimeout(() => clearInterval(moving), 200_000);
      return new Promise(() => {});
    });
    const givenUp = vi.fn();
    transport.send('/film', 'POST', {}, 'film', { onProgress: () => {} }).catch(givenUp);
    await vi.advanceTimersByTimeAsync(200_000);
    expect(givenUp).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(105_000);
    expect(givenUp).toHaveBeenCalledOnce();
  });

  test('uploads a photo over a slow connection that is gone for a minute', async () => {
    vi.useFakeTimers();
    const transport = new Transport(async (_, { onProgress }) => {
      for (const pause of [20_000, 60_000, 40_000]) {
        await new Promise((resolve) => setTimeout(resolve, pause));
        onProgress?.(0.5);
      }
      return new Response('{}');
    });
    const arrived = vi.fn();
    transport.send('/photo', 'POST', {}, 'x'.repeat(1_000_000)).then(arrived, () => {});
    await vi.advanceTimersByTimeAsync(120_000);
    expect(arrived).toHaveBeenCalledOnce();
  });
});

describe('a response with status 401', () => {
  test('ends the session of its request', async () => {
    const backend = new FakeBackend();
    backend.on('GET', '/wallet', () => {
      throw backend.refuse(401);
    });
    const api = signedIn(backend);
    await expect(api.request('GET', '/wallet', { auth: false })).rejects.toMatchObject({ status: 401 });
    expect(api.accessToken).toBe('token');

    await expect(api.request('GET', '/wallet')).rejects.toMatchObject({ status: 401 });
    expect(api.accessToken).toBeUndefined();
    expect(api.onSessionLost).toHaveBeenCalledOnce();
    await api.initialize();
    expect(api.accessToken, 'nothing is left on the device').toBeUndefined();
  });

  test('keeps a newer token that another window has stored', async () => {
    const api = signedIn(new FakeBackend().on('GET', '/wallet', () => new Response('', { status: 401 })));
    const write = vi.fn();
    Object.assign(api, { tokens: { read: async () => 'newer', write } });
    await expect(api.request('GET', '/wallet')).rejects.toThrow();
    expect(api.accessToken).toBeUndefined();
    expect(write).not.toHaveBeenCalled();
  });

  test('to a guest writes nothing to the device, which would delay the first page', async () => {
    const api = new FakeBackend().on('GET', '/auth/me', () => new Response('', { status: 401 })).api();
    const write = vi.fn();
    Object.assign(api, { tokens: { read: async () => undefined, write } });
    await expect(api.currentUser()).rejects.toThrow();
    expect(write).not.toHaveBeenCalled();
  });

  test("to a request of an earlier session doesn't affect the new one", async () => {
    const backend = new FakeBackend();
    const response = Promise.withResolvers<JsonMap>();
    backend.on('GET', '/wallet', () => response.promise);
    const api = signedIn(backend);
    const late = api.request('GET', '/wallet');
    await api.acceptSession({ user: { ...user, id: 'bia' }, accessToken: 'new' });
    response.reject(backend.refuse(401, 'ACCESS_REVIEW'));
    await expect(late).rejects.toMatchObject({ status: 401 });
    expect(api.accessToken).toBe('new');
    expect(api.onSessionLost).not.toHaveBeenCalled();
    expect(api.onAccessReview).not.toHaveBeenCalled();
  });
});

test('work for one user ends when the session turns out to belong to another, but not when its user is first confirmed', async () => {
  let id = 'ana';
  const backend = new FakeBackend().on('GET', '/auth/me', () => ({ user: { ...user, id } }));
  const api = backend.on('POST', '/access/connect', () => undefined).api();
  const beforeConfirmation = api.watchSession();
  await api.currentUser();
  const afterwards = api.watchSession();
  id = 'bia';
  expect([beforeConfirmation(), afterwards()]).toEqual([true, true]);
  await api.currentUser();
  expect(afterwards()).toBe(false);
});

test("access review shows the back-end's message, or how to contact support", async () => {
  const backend = new FakeBackend();
  const responses = [{ code: 'ACCESS_REVIEW', message: 'Em análise.' }, { code: 'ACCESS_REVIEW' }];
  backend.on('GET', '/a', () => Response.json({ error: responses.shift() }, { status: 403 }));
  const api = signedIn(backend);
  await expect(api.request('GET', '/a', { auth: false })).rejects.toMatchObject({ status: 403 });
  await expect(api.request('GET', '/a')).rejects.toMatchObject({ code: 'ACCESS_REVIEW' });
  expect(vi.mocked(api.onAccessReview!).mock.calls).toEqual([['Em análise.'], ['Entre em contato com o suporte.']]);
});

describe('during the public demonstration', () => {
  const options = { enabled: true, auth: { passwordEnabled: true, googleEnabled: true } };

  test.each([
    ['/auth/profile', undefined, false],
    ['/frames/7/equip', undefined, false],
    ['/auth/phone/start', undefined, false],
    ['/auth/password/forgot', undefined, false],
    ['/auth/register', undefined, false],
    ['/auth/social', { provider: 'firebase' }, false],
    ['/auth/social', { provider: 'google' }, true],
    ['/auth/login', undefined, true],
  ])('POST %s with %o is sent: %s', async (path, body, isSent) => {
    const backend = new FakeBackend().on('POST', path, () => ({}));
    const api = backend.api();
    api.demoOptions = PublicDemo.fromJson(options);
    const request = api.request('POST', path, { body });
    if (isSent) await request;
    else await expect(request).rejects.toMatchObject({ code: 'DEMO_READ_ONLY', status: 403 });
    expect(backend.sent('POST', path)).toHaveLength(isSent ? 1 : 0);
  });
});
