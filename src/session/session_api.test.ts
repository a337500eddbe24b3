/*
 * Checks how the session client deals with responses that arrive late or out of order, with a
 * token that can't be stored, and with a sign-out as the page closes. Deferred promises hold back
 * chosen responses of the fake back-end, so a test decides which one arrives first. The last test
 * covers how the demonstration's options override the ordinary ones.
 */
import { describe, expect, test } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { FakeBackend } from '../testing/fake_backend.ts';

const user = { id: 'ana', publicId: '1001', displayName: 'Ana', role: 'user' };
const signedIn = (backend: FakeBackend) => backend.session({ id: 'ana' }).api;

describe('the signed-in user', () => {
  test('is set only by the latest of two overlapping requests', async () => {
    const backend = new FakeBackend().on('POST', '/access/connect', () => ({}));
    const first = Promise.withResolvers<JsonMap>();
    const second = Promise.withResolvers<JsonMap>();
    // Handed out in the order of the requests, so `early` waits for the first promise and `late`
    // for the second, whichever is resolved first.
    const responses = [first, second];
    backend.on('GET', '/auth/me', () => responses.shift()!.promise);
    const api = signedIn(backend);
    const early = api.currentUser();
    const late = api.currentUser();
    second.resolve({ user, demo: { enabled: true } });
    await late;
    first.resolve({ user: { ...user, displayName: 'Antiga' } });
    // The older call still returns its own user to its caller. It must not touch the shared state,
    // though: the demonstration stays enabled, and `/access/connect` is sent just once for the two
    // calls.
    expect((await early).displayName).toBe('Antiga');
    expect(api.sessionDemo.enabled).toBe(true);
    expect(backend.sent('POST', '/access/connect')).toHaveLength(1);
  });

  test("keeps the demonstration's state after completing the profile, despite an older response", async () => {
    const backend = new FakeBackend().on('POST', '/access/connect', () => ({}));
    const demo = { enabled: true, accountType: 'registered', profileReadOnly: false };
    const me = Promise.withResolvers<JsonMap>();
    backend.on('GET', '/auth/me', () => me.promise).on('POST', '/auth/profile', () => ({ user }));
    const api = signedIn(backend);
    await api.acceptSession({ user, accessToken: 'token', demo });
    // Sent before the profile is completed but answered after it, so its response describes the
    // earlier state.
    const question = api.currentUser();
    await api.completeProfile(' Ana ');
    expect(backend.sent('POST', '/auth/profile')[0]!.body).toEqual({ displayName: 'Ana' });
    me.resolve({ user, demo });
    await question;
    // The late response carries the same `demo` as at sign-in. Applying it over the newer state
    // could offer the profile form again.
    expect(api.sessionDemo).toMatchObject({ enabled: true, canCompleteProfile: false });
  });
});

test("a session that can't be stored on the device is ended on the back-end", async () => {
  const backend = new FakeBackend().on('POST', '/auth/logout', () => ({}));
  const api = backend.api();
  // Replaces the token store with one whose writes fail, as on a device with full storage.
  Object.assign(api, { tokens: { write: () => Promise.reject(new Error('full')) } });
  await expect(api.acceptSession({ user, accessToken: 'new' })).rejects.toMatchObject({
    source: 'Não foi possível guardar sua sessão com segurança neste aparelho.',
  });
  // The token has to travel with this request although the client doesn't keep it. Otherwise the
  // back-end couldn't tell which session to end.
  expect(backend.requests[0]!.headers.get('authorization')).toBe('Bearer new');
  expect(api.accessToken).toBeUndefined();
});

test('a sign-out takes effect even if the user closes the page at once', async () => {
  const backend = new FakeBackend().on('POST', '/auth/logout', () => ({}));
  await signedIn(backend).logout();
  // `keepalive` lets the browser finish the request after the page is gone.
  expect(backend.sent('POST', '/auth/logout')[0]!.keepalive).toBe(true);
});

test('a late response to a sign-out leaves a newer session alone', async () => {
  const response = Promise.withResolvers<JsonMap>();
  const api = signedIn(new FakeBackend().on('POST', '/auth/logout', () => response.promise));
  const signOut = api.logout();
  // A new sign-in overtakes the pending sign-out, whose response must then not clear the new
  // token. `false` tells the caller that the sign-out didn't apply to the current session.
  await api.acceptSession({ user, accessToken: 'new' });
  response.resolve({});
  expect(await signOut).toBe(false);
  expect(api.accessToken).toBe('new');
});

test('the public demonstration replaces the sign-in options', async () => {
  const api = new FakeBackend()
    .on('GET', '/demo/options', () => ({ enabled: true, auth: { passwordEnabled: true, googleEnabled: true } }))
    .on('GET', '/auth/options', () => ({ guestEnabled: true, smsProvider: 'firebase', registrationEnabled: true }))
    .api();
  // Registration, guest access and SMS are on in the ordinary options but missing from the
  // demonstration's, so they end up off instead of being merged in.
  expect(await api.authOptions()).toMatchObject({
    passwordEnabled: true,
    registrationEnabled: false,
    guestEnabled: false,
    smsProvider: 'none',
  });
});
