import { type IncomingMessage, request } from 'node:http';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { minute } from '../../contract/durations.ts';
import { PushDevices } from '../accounts/push_devices.ts';
import { OfficialChannels } from '../chat/official_channels.ts';
import { callerOf } from '../dev_hooks/developer_access.ts';
import { startTestServer, type TestClient, type TestServer } from '../testing/test_client.ts';
import { AttemptLimiterByAddress } from './attempt_limiter.ts';
import { ConcurrencyLimiter } from './concurrency_limiter.ts';
import { tooFast } from './rate_limiter.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

const idOf = (name: string) => server.service.people.findByEmail(`${name}@orvik.test`)!.id;
const [flooding, other] = ['192.168.0.2', '192.168.0.3'];

async function post(path: string, address: string, body?: object): Promise<number> {
  const headers = { 'Content-Type': 'application/json', 'X-Forwarded-For': address };
  const details = { method: 'POST', headers, body: body && JSON.stringify(body), redirect: 'manual' } as const;
  return (await fetch(server.address + path, details)).status;
}

test('forms of pages outside the app count as writes', async () => {
  for (let count = 0; count < 2_000; count += 1) {
    server.service.writes.count(undefined, { address: flooding, isDeveloper: false });
  }
  expect([await post('/portal', flooding), await post('/portal', other)]).toEqual([429, 303]);
  await server.dev('POST', '/clock', { milliseconds: 10_000 });
  expect(await post('/portal', flooding)).toBe(303);
});

test('all IPv6 addresses of a household count as one sender', async () => {
  const addressOf = (address: string) => {
    const message = { headers: { 'x-forwarded-for': address }, socket: { remoteAddress: '::1' } };
    return callerOf(message as unknown as IncomingMessage, true).address;
  };
  const device = addressOf('2001:db8:0:7::5');
  expect(addressOf('2001:db8::7:a1b2:c3d4:e5f6:1')).toBe(device);
  expect(addressOf('2001:db8:0:8::5')).not.toBe(device);
  expect(addressOf('::ffff:192.0.2.1')).not.toBe(addressOf('::ffff:192.0.2.2'));
});

test('many parallel password attempts don’t delay other users', async () => {
  const login = (email: string, address: string) =>
    post('/api/v1/auth/login', address, { email, password: 'orvik1234' });
  const tries = Promise.all(Array.from({ length: 150 }, (_, index) => login(`guess${index}@orvik.test`, flooding)));
  expect(await login('ana@orvik.test', other)).toBe(200);
  expect((await tries).filter((status) => status === 429).length).toBeGreaterThan(20);
  expect(await login('ana@orvik.test', flooding)).toBe(200);
});

test('users of one address don’t lock each other out with typos, and a stranger there can only try some accounts', () => {
  const guesses = new AttemptLimiterByAddress(server.service.clock, 10, minute);
  for (let user = 0; user < 200; user += 1) {
    for (let attempt = 0; attempt < 3; attempt += 1) guesses.count(`user ${user}`, 'school');
    guesses.succeeded(`user ${user}`, 'school');
  }
  const guess = (account: number) => guesses.count(`account ${account}`, 'school');
  for (let account = 0; account < 100; account += 1) guess(account);
  expect(() => guess(100)).toThrow();
  expect(() => guesses.count('user 0', 'school')).not.toThrow();
});

test('too many sessions or devices push out only those of the same user', async () => {
  const [first, stranger] = [await server.signIn('ana'), await server.signIn('luna')];
  const open = () => server.service.sessions.open({ personId: idOf('ana'), device: '', createdAt: '' });
  for (let count = 0; count < 299; count += 1) open();
  const statusOf = async (user: TestClient) => (await user.request('GET', '/auth/me')).status;
  expect(await statusOf(first)).toBe(200);
  const last = server.withToken(open());
  expect([await statusOf(first), await statusOf(last), await statusOf(stranger)]).toEqual([401, 200, 200]);

  const register = (installationId: string, user: TestClient) => user.post('/push/devices', { installationId });
  await register('phone', stranger);
  for (let count = 0; count < 25; count += 1) await register(`device ${count}`, last);
  const devices = server.service.get(PushDevices);
  expect([devices.of(idOf('ana')).length, devices.of(idOf('luna')).length]).toEqual([20, 1]);
});

test('the sockets of one user are limited, across all sessions', async () => {
  const open = async (name: string) => {
    const socket = new WebSocket(await (await server.signIn(name)).socketAddress('/chat'));
    return new Promise((resolve) => {
      socket.once('message', () => resolve('open'));
      socket.once('close', resolve);
    });
  };
  expect(await Promise.all(Array.from({ length: 200 }, () => open('marina')))).toEqual(Array(200).fill('open'));
  expect([await open('marina'), await open('luna')]).toEqual([4401, 'open']);
});

/** Starts an upload that never finishes. Returns the function that aborts it. */
async function beginUpload(name: string, address = ''): Promise<() => void> {
  const headers = {
    Authorization: `Bearer ${(await server.signIn(name)).token}`,
    'Content-Length': 100_000,
    ...(address && { 'X-Forwarded-For': address }),
  };
  const asked = request(`${server.address}/api/v1/auth/profile`, { method: 'POST', headers });
  asked.on('error', () => {}).flushHeaders();
  const abort = () => void asked.destroy();
  onTestFinished(abort);
  return abort;
}

test('parallel uploads are limited per user, across all sessions', async () => {
  const body = { displayName: 'Camila', padding: 'x'.repeat(100_000) };
  const upload = async () => (await server.signIn('camila')).post('/auth/profile', body);
  const begun = await Promise.all(Array.from({ length: 4 }, () => beginUpload('camila')));
  await vi.waitFor(async () => expect((await upload()).body.error?.code).toBe('TOO_MANY_UPLOADS'));
  for (const breakOff of begun) breakOff();
  await vi.waitFor(async () => expect((await upload()).status).toBe(200));
});

test('parallel uploads are limited per address, across all accounts', async () => {
  const accounts = ['ana', 'rafael', 'luna', 'isabela', 'thiago'];
  await Promise.all(accounts.flatMap((name) => Array.from({ length: 4 }, () => beginUpload(name, flooding))));
  const body = JSON.stringify({ displayName: 'Camila', padding: 'x'.repeat(100_000) });
  const upload = async (address: string) => {
    const Authorization = `Bearer ${(await server.signIn('camila')).token}`;
    const headers = { 'Content-Type': 'application/json', 'X-Forwarded-For': address, Authorization };
    return (await fetch(`${server.address}/api/v1/auth/profile`, { method: 'POST', headers, body })).status;
  };
  await vi.waitFor(async () => expect(await upload(flooding)).toBe(429));
  expect(await upload(other)).toBe(200);
});

test('parallel uploads are limited in total', async () => {
  const uploads = new ConcurrencyLimiter(2, tooFast, 3);
  let finish = () => {};
  const sent = new Promise<void>((resolve) => {
    finish = resolve;
  });
  const [refused, ...begun] = ['dan', 'ana', 'bia', 'caio'].map((name) => () => uploads.run(name, () => sent));
  const running = begun.map((begin) => begin());
  await expect(refused!()).rejects.toBe(tooFast);
  finish();
  await Promise.all(running);
  await refused!();
});

test('a host who goes live repeatedly has only one notification in each follower’s list', async () => {
  const [host, follower] = [await server.signIn('rafael'), await server.signIn('camila')];
  await follower.post(`/users/${idOf('rafael')}/follow`, { following: true });
  const begin = async () => {
    const { live } = (await host.post('/lives', { title: 'Só um teste', category: 'Conversa' })).body;
    if (!live) return undefined;
    await host.post(`/lives/${live.id}/join`);
    await host.post(`/lives/${live.id}/end`);
    return live.id;
  };
  await begin();
  const newest = await begin();
  const notifications = server.service.notifications.of(idOf('camila')).filter(({ about }) => about === idOf('rafael'));
  expect(notifications.map(({ data }) => data.liveId)).toEqual([newest]);
  while (await begin());
  await server.dev('POST', '/clock', { milliseconds: 10 * 60_000 });
  expect(await begin()).toBeDefined();
});

test('a live notifies many followers one group after another, but not those who have joined already', async () => {
  const [host, guest] = [await server.signIn('felipe'), await server.signIn('kenji')];
  const { follows, notifications } = server.service;
  const followers = Array.from({ length: 150 }, (_, index) => `follower ${index}`);
  for (const follower of [...followers, guest.id]) follows.set(follower, host.id, true);
  const notified = () => followers.filter((follower) => notifications.of(follower).length > 0).length;
  const { live } = (await host.post('/lives', { title: 'Só um teste', category: 'Conversa' })).body;
  await host.post(`/lives/${live.id}/join`);
  await guest.post(`/lives/${live.id}/join`);
  expect(notified()).toBeLessThan(followers.length);
  await server.dev('POST', '/clock', { milliseconds: 1_000 });
  expect(notified()).toBe(followers.length);
  expect(notifications.of(guest.id).filter(({ data }) => data.liveId === live.id)).toEqual([]);
});

test('a live notifies the remaining followers after a restart', async () => {
  const restarted = await startTestServer({ savesState: true });
  onTestFinished(() => restarted.close());
  const host = await restarted.signIn('felipe');
  const followers = Array.from({ length: 150 }, (_, index) => `follower ${index}`);
  for (const follower of followers) restarted.service.follows.set(follower, host.id, true);
  const { live } = (await host.post('/lives', { title: 'Só um teste', category: 'Conversa' })).body;
  await host.post(`/lives/${live.id}/join`);
  const first = restarted.service.notifications.of(followers[0]!);
  await restarted.restart();
  const { notifications } = restarted.service;
  await vi.waitFor(() => expect(followers.filter((follower) => notifications.of(follower).length === 0)).toEqual([]));
  expect(notifications.of(followers[0]!)).toEqual(first);
});

test('codes that strangers request don’t push out messages of the support team', async () => {
  const channels = server.service.get(OfficialChannels);
  channels.postAnswer(idOf('rafael'), { id: 'ticket', subject: 'Uma dúvida' });
  const rafael = await server.signIn('rafael');
  for (let hour = 0; hour < 3; hour += 1) {
    for (let count = 0; count < 100; count += 1) channels.postCode(idOf('rafael'), '123456');
    await server.dev('POST', '/clock', { milliseconds: 3_600_000 });
  }
  const { messages } = await rafael.get('/official/channels/support/messages');
  expect(messages).toMatchObject([{ ticketId: 'ticket' }]);
});
