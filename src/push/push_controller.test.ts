import { expect, test, vi } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { OrvikLocale } from '../i18n/locale.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import type { CallNotifications } from './push_calls.ts';
import { PushController } from './push_controller.ts';
import type { PushGateway, PushPermission } from './push_gateway.ts';

const options = { enabled: true, ready: true, provider: 'fcm' };
const devices = '/push/devices';
const device = `${devices}/installation`;
const news = (id: number | string) => ({
  schema: 'orvik.push.v1',
  route: 'notifications',
  notificationId: `00000000-0000-4000-8000-${String(id).padStart(12, '0')}`,
});

/** An event source that tests can trigger. */
function events<T>() {
  const listeners = new Set<(value: T) => void>();
  return {
    emit: (value: T) => listeners.forEach((listener) => void listener(value)),
    listen(listener: (value: T) => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

function begin({ enabled = true, permission = 'allowed' as PushPermission } = {}) {
  const backend = new FakeBackend()
    .on('GET', '/push/options', () => ({ enabled: true, android: options }))
    .on('POST', devices, () => ({ bindingId: 'b', bindingGeneration: 1 }))
    .on('DELETE', `${devices}/:id`, () => ({}))
    .on('POST', '/auth/logout', () => ({}));
  const session = backend.session();
  const gateway = {
    permission: vi.fn(async () => permission),
    token: vi.fn(async () => 'token 1'),
    tokenChanges: events<void>(),
    messages: events<JsonMap>(),
    opened: events<JsonMap>(),
    initialize: vi.fn(async () => {}),
    disable: vi.fn(async () => {}),
  } satisfies PushGateway;
  const calls = {
    clear: vi.fn(async () => {}),
    registered: vi.fn(async () => {}),
    receive: vi.fn(async () => {}),
    listen: () => () => {},
  } satisfies CallNotifications;
  const opened = vi.fn();
  const installationId = async () => 'installation';
  const push = new PushController(session, opened, { enabled, gateway, installationId, calls });
  const phase = (expected: string) => expect.poll(() => push.phase).toBe(expected);
  return { backend, session, gateway, calls, opened, push, phase };
}

test('with pushes disabled no request is sent, and a sign-out still removes the call registration', async () => {
  const { backend, session, gateway, calls, push } = begin({ enabled: false });
  await push.refresh();
  expect(calls.clear).not.toHaveBeenCalled();
  await session.signOut();
  expect(backend.requests.map(({ path }) => path)).toEqual(['/auth/logout']);
  expect(gateway.initialize).not.toHaveBeenCalled();
  expect(calls.clear).toHaveBeenCalled();
});

test('a token is registered once per session and removed before the session ends', async () => {
  const { backend, session, gateway, calls, push, phase } = begin();
  await phase('registered');
  await push.refresh();
  expect(backend.sent('POST', devices).map(({ body }) => body)).toEqual([
    { installationId: 'installation', platform: 'android', provider: 'fcm', token: 'token 1' },
  ]);
  expect(calls.registered).toHaveBeenCalledTimes(2);
  // After a change of language, the device's service worker gets its text in the new language.
  await OrvikLocale.instance.setPreference('de');
  await expect.poll(() => gateway.token).toHaveBeenCalledTimes(3);
  gateway.token.mockResolvedValue('token 2');
  gateway.tokenChanges.emit();
  await expect.poll(() => backend.sent('POST', devices)).toHaveLength(2);
  await phase('registered');

  // A session change during the sign-out must not register the device again.
  backend.on('DELETE', device, () => session.clearMessage());
  await session.signOut();
  // With `keepalive`, both take effect even if the user closes the page.
  expect(backend.requests.slice(-2)).toMatchObject([
    { method: 'DELETE', path: device, keepalive: true },
    { method: 'POST', path: '/auth/logout', keepalive: true },
  ]);
  expect(push.phase).toBe('disabled');
});

test('a failed sign-out keeps the registration, and one without a response continues after 4 seconds', async () => {
  const { backend, session, phase } = begin();
  await phase('registered');
  backend.on('POST', '/auth/logout', () => {
    throw backend.offline();
  });
  await session.signOut();
  await phase('registered');
  expect(backend.sent('POST', devices)).toHaveLength(2);

  backend.on('DELETE', device, () => new Promise(() => {})).on('POST', '/auth/logout', () => ({}));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const signingOut = session.signOut();
  await vi.advanceTimersByTimeAsync(4000);
  vi.useRealTimers();
  await signingOut;
  expect(session.phase).toBe('anonymous');
});

test.each([
  ['disabled', { enabled: true, android: { ...options, ready: false } }, 1],
  ['unavailable', { enabled: true, android: { ...options, provider: 'other' } }, 0],
])('the back-end can switch pushes to %s', async (expected, response, deletions) => {
  const { backend, gateway, push, phase } = begin();
  await phase('registered');
  backend.on('GET', '/push/options', () => response);
  await push.refresh();
  expect(push.phase).toBe(expected);
  expect(backend.sent('DELETE', device)).toHaveLength(deletions);
  expect(gateway.disable).toHaveBeenCalledOnce();
});

test('the permission prompt appears only after the user has pressed the button', async () => {
  const { backend, gateway, push, phase } = begin({ permission: 'unknown' });
  await phase('available');
  expect(gateway.permission).not.toHaveBeenCalledWith(true);
  gateway.permission.mockResolvedValue('allowed');
  await push.refresh(true);
  expect(gateway.permission).toHaveBeenCalledWith(true);
  expect(push.phase).toBe('registered');
  expect(backend.sent('POST', devices)).toHaveLength(1);
});

test('a push that arrives while the app is visible is counted, and a tapped one is opened once', async () => {
  const { session, gateway, calls, opened, push, phase } = begin();
  await phase('registered');
  gateway.messages.emit(news(1));
  gateway.messages.emit(news('no id'));
  gateway.messages.emit({ schema: 'orvik.call.v1' });
  expect(push.receivedPushes).toBe(1);
  expect(calls.receive).toHaveBeenCalledOnce();

  for (const id of [1, 1, 'no id']) gateway.opened.emit(news(id));
  expect(opened).toHaveBeenCalledTimes(1);

  session.api.sessionGeneration++;
  gateway.opened.emit(news(2));
  expect(opened).toHaveBeenCalledTimes(1);
});
