import { randomUUID } from 'node:crypto';
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'libsql';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { Achievements } from '../frames/achievements.ts';
import { Lives } from '../lives/lives.ts';
import { sampleId, sampleLiveId } from '../people/sample_people.ts';
import { GiftCollections } from '../profiles/gift_collections.ts';
import { giftOrder, rechargeOrder } from '../testing/orders.ts';
import { startTestServer, type TestClient, type TestServer, type TestUser } from '../testing/test_client.ts';
import { PersistedState } from './persisted_state.ts';

let stateFolder: string;
let server: TestServer;

beforeEach(async () => {
  stateFolder = await mkdtemp(join(tmpdir(), 'orvik-state-'));
  server = await startTestServer({ stateFolder });
});
afterEach(async () => {
  vi.restoreAllMocks();
  await server.close();
  await rm(stateFolder, { recursive: true });
});

function savedText(): string {
  return JSON.stringify(new Database(join(stateFolder, 'state.db')).prepare('SELECT key, value FROM state').all());
}

const pixel = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

test('a registered user with photo, session, balance and tickets survives a restart', async () => {
  const account = { email: 'bia@example.com', password: 'uma senha boa' };
  const { accessToken } = (await server.guest.post('/auth/register', account)).body;
  const bia = server.withToken(accessToken);
  const avatarDataUrl = `data:image/png;base64,${pixel}`;
  const { body: profile } = await bia.post('/auth/profile', { displayName: 'Bia', avatarDataUrl });
  // Saved at once, because the earlier photo is already deleted.
  expect(savedText()).toContain(profile.user.avatarUrl);
  await bia.post('/me/legal-acceptance', { version: 3 });
  await server.dev('POST', '/diamonds', { person: 'bia@example.com', amount: 70 });
  const ticket = {
    department: 'support',
    subject: 'Uma dúvida',
    body: 'Como mudo meu nome?',
    requestKey: randomUUID(),
  };
  const { body: opened } = await bia.post('/support/tickets', ticket);
  server.service.deleteAccount((await server.signIn('diego')).id);

  await server.restart();
  expect((await bia.get('/auth/me')).user).toEqual(profile.user);
  expect((await fetch(server.address + profile.user.avatarUrl)).headers.get('content-type')).toBe('image/png');
  expect((await bia.get('/me/legal-acceptance')).required).toBe(false);
  expect((await bia.get('/wallet')).wallet.balance).toBe('70');
  // A retry after a lost response.
  expect((await bia.post('/support/tickets', ticket)).body).toEqual(opened);
  await server.dev('POST', '/clock', { milliseconds: 30_000 });
  const { messages } = await bia.get(`/support/tickets/${opened.ticket.id}`);
  expect(messages.map(({ staff }: { staff: boolean }) => staff)).toEqual([false, true]);
  expect((await server.dev('POST', '/act-as', { person: 'diego@orvik.test' })).status).toBe(404);

  const written = savedText();
  expect(written).toContain('bia@example.com');
  for (const secret of [accessToken, 'uma senha boa']) expect(written).not.toContain(secret);
});

test('a live continues with its host, viewers, chat and bans if the host returns in time; otherwise it ends', async () => {
  const host = await server.signIn('felipe');
  const viewer = await server.signIn('ana');
  const { body } = await host.post('/lives', { title: 'Teste ao vivo', category: 'Conversa' });
  const path = `/lives/${body.live.id}`;
  const { peerId } = (await host.post(`${path}/join`)).body;
  const visit = (await viewer.post(`${path}/join`)).body;
  const line = { text: 'Oi, gente', idempotencyKey: randomUUID() };
  const { message } = (await viewer.post(`${path}/chat`, line)).body;
  const banned = await server.signIn('kenji');
  const ban = { action: 'ban', targetId: banned.id, reason: 'Vendia seguidores', idempotencyKey: randomUUID() };
  await host.post(`${path}/moderation`, ban);

  await server.restart();
  expect((await banned.post(`${path}/join`)).body.error.code).toBe('LIVE_BANNED');
  expect((await viewer.post(`${path}/chat`, line)).body.message).toEqual(message);
  const beat = (id: string, user: TestUser) => user.post(`${path}/heartbeat`, { peerId: id, after: visit.chatAfter });
  const news = { messages: [{ type: 'arrival' }, message], live: { viewerCount: 1 } };
  expect((await beat(visit.peerId, viewer)).body).toMatchObject(news);
  await server.dev('POST', '/clock', { milliseconds: 60_000 });
  expect((await beat(peerId, host)).body.live.status).toBe('live');
  await server.dev('POST', '/clock', { milliseconds: 60_000 });
  expect((await beat(peerId, host)).body.live.status).toBe('live');

  await server.restart();
  await server.dev('POST', '/clock', { milliseconds: 80_000 });
  expect((await viewer.get(path)).live.status).toBe('ended');
});

test('a live that an earlier version has saved in a list continues with its chat', async () => {
  const host = await server.signIn('felipe');
  const { body } = await host.post('/lives', { title: 'Teste ao vivo', category: 'Conversa' });
  const path = `/lives/${body.live.id}`;
  const { peerId, chatAfter } = (await host.post(`${path}/join`)).body;
  await host.post(`${path}/chat`, { text: 'Oi, gente', idempotencyKey: randomUUID() });
  await server.close();
  const database = new Database(join(stateFolder, 'state.db'));
  database.exec(`
    UPDATE state SET value = json_array(json_set(
      (SELECT value FROM state WHERE key = 'unfinished lives/${body.live.id}'),
      '$.lines', (SELECT json_group_array(json(value)) FROM state WHERE key LIKE 'live lines/%')
    )) WHERE key = 'lives';
    DELETE FROM state WHERE key LIKE 'unfinished lives%' OR key LIKE 'live lines%';
  `);
  database.close();

  await server.restart();
  for (let start = 0; start < 2; start++) {
    const { live, messages } = (await host.post(`${path}/heartbeat`, { peerId, after: chatAfter })).body;
    expect(live).toMatchObject({ title: 'Teste ao vivo', status: 'live' });
    expect(messages.at(-1)).toMatchObject({ text: 'Oi, gente' });
    await server.restart();
  }
});

test('only the latest lines of a chat are saved, until the live ends', () => {
  const lives = server.service.get(Lives);
  const person = server.service.people.get(sampleId(1));
  const live = lives.create(person, { title: 'Teste', category: 'Conversa', source: 'camera' });
  for (let count = 0; count < 250; count++) lives.addMessage(live, { type: 'chat', text: `${count}`, person });
  expect([...lives.lines.values()]).toEqual(live.events.lines);
  expect(lives.lines.size).toBe(200);
  lives.end(live);
  expect(lives.lines.size).toBe(0);
});

test('what a user wrote in a live isn’t kept after the deletion of the account', async () => {
  const diego = await server.signIn('diego');
  const line = { text: 'Moro na rua das Flores', idempotencyKey: randomUUID() };
  await diego.post(`/lives/${sampleLiveId('kitchen')}/chat`, line);
  const isSaved = () => {
    server.service.persistedState.saveNow();
    return savedText().includes(line.text);
  };
  expect(isSaved()).toBe(true);
  server.service.deleteAccount(diego.id);
  expect(isSaved()).toBe(false);
});

test('the chest of a live still opens after a restart, and pays its winner once', async () => {
  const [host, viewer] = [await server.signIn('felipe'), await server.signIn('ana')];
  const { body } = await host.post('/lives', { title: 'Com baú', category: 'Conversa' });
  const path = `/lives/${body.live.id}`;
  const join = async (user: TestUser) => ({ user, peerId: (await user.post(`${path}/join`)).body.peerId });
  const peers = [await join(host), await join(viewer)];
  await viewer.post(`${path}/gifts`, giftOrder({ giftId: 'crown' }));
  const read = async () => (await viewer.get(`${path}/special-chests`)).chest;
  const { id } = await read();

  await server.restart();
  expect(await read()).toMatchObject({ id, status: 'waiting' });
  for (let third = 0; third < 3; third++) {
    await server.dev('POST', '/clock', { milliseconds: 30_000 });
    for (const { user, peerId } of peers) await user.post(`${path}/heartbeat`, { peerId });
  }
  const claim = async () => {
    const key = { idempotencyKey: randomUUID() };
    const { outcome, diamonds } = (await viewer.post(`${path}/special-chests/${id}/claim`, key)).body;
    const { balance } = (await viewer.get('/wallet')).wallet;
    return { outcome, diamonds, balance };
  };
  const won = await claim();
  expect(won.outcome).toBe('won');
  await server.restart();
  expect(await claim()).toEqual(won);
});

test('a gift saves only what it has changed', async () => {
  const camila = await server.signIn('camila');
  const { persistedState, people, sessions, follows } = server.service;
  const lives = server.service.get(Lives);
  let liveId = '';
  for (let count = 0; count < 500; count++) {
    const person = people.add({ createdAt: '' });
    const { id } = person;
    const live = lives.create(person, { title: 'Teste', category: 'Conversa', source: 'camera' });
    lives.join(live, person);
    liveId = live.id;
    sessions.open({ personId: id, device: '', createdAt: '' });
    follows.set(id, sampleId(0), true);
    server.service.get(GiftCollections).add(id, 'sent', 'rose', 1);
    server.service.get(Achievements).addGift(id, 1n);
  }
  persistedState.saveNow();
  const { save } = persistedState;
  let written = '';
  persistedState.save = (changes) => {
    written += [...changes].join();
    save?.(changes);
  };
  const order = giftOrder();
  await camila.post(`/lives/${liveId}/gifts`, order);
  expect(written).toContain(`paid keys/${camila.id} ${order.idempotencyKey}`);
  expect(written).toContain(`unfinished lives/${liveId}`);
  expect(written.length).toBeLessThan(20_000);
});

/** Lets every save fail. Returns a function that ends this, and then saves as the server does every second. */
function fillDisk(): () => void {
  const { persistedState } = server.service;
  // Otherwise, the server's next save could fail before the request that is tested, which would then have no effect.
  persistedState.saveAll();
  const { save } = persistedState;
  vi.spyOn(console, 'error').mockImplementation(() => {});
  persistedState.save = () => {
    throw new Error('ENOSPC: no space left on device, write');
  };
  return () => {
    persistedState.save = save;
    persistedState.saveAll();
  };
}

test('on a full disk no gift is confirmed, nor any later one', async () => {
  const camila = await server.signIn('camila');
  const give = (idempotencyKey: string) => {
    const order = giftOrder({ quantity: 3, idempotencyKey });
    return camila.post(`/lives/${sampleLiveId('kitchen')}/gifts`, order);
  };
  const balance = async () => Number((await camila.get('/wallet')).balance);
  const before = await balance();
  const freeDisk = fillDisk();
  const [first, second] = [randomUUID(), randomUUID()];
  expect([(await give(first)).status, (await give(first)).status, (await give(second)).status]).toEqual([
    503, 503, 503,
  ]);
  expect(before - (await balance())).toBe(57);

  freeDisk();
  expect([(await give(first)).status, before - (await balance())]).toEqual([200, 57]);
  expect([(await give(second)).status, before - (await balance())]).toEqual([200, 114]);
});

test('on a full disk not every request tries to save again, which would block all others', () => {
  const state = new PersistedState();
  let count = 0;
  state.add('count', { read: () => count, restore: () => {} });
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const write = vi.fn().mockImplementationOnce(() => {
    throw new Error('ENOSPC: no space left on device, write');
  });
  state.save = write;
  for (; count < 3; count++) expect(() => state.saveNow()).toThrow();
  expect(write).toHaveBeenCalledTimes(1);
  state.saveAll();
  expect(write).toHaveBeenLastCalledWith([['count', '3']]);
  state.saveNow();
});

test('who registers or changes their photo on a full disk can do so later, and leaves no file behind', async () => {
  const account = { email: 'bia@example.com', password: 'uma senha boa' };
  const register = async () => (await server.guest.post('/auth/register', account)).status;
  const ana = await server.signIn('ana');
  const profile = { displayName: 'Ana', avatarDataUrl: `data:image/png;base64,${pixel}` };
  const changePhoto = async () => (await ana.post('/auth/profile', profile)).status;
  await changePhoto();
  const freeDisk = fillDisk();
  await server.dev('POST', '/diamonds', { person: ana.id, amount: 1 });
  server.service.persistedState.saveAll();
  expect([await register(), await changePhoto()]).toEqual([503, 503]);
  freeDisk();
  expect([await register(), await changePhoto()]).toEqual([200, 200]);
  expect(await readdir(join(stateFolder, 'pictures'))).toHaveLength(1);
});

test('on a full disk no recharge is confirmed, also not when the app asks what became of it', async () => {
  const diego = await server.signIn('diego');
  const order = rechargeOrder();
  const ask = () => diego.request('GET', `/wallet/recharges?requestKey=${order.requestKey}`);
  const freeDisk = fillDisk();
  expect([(await diego.post('/wallet/recharges', order)).status, (await ask()).status]).toEqual([503, 503]);
  for (const path of ['/wallet/withdrawals', '/wallet/statement']) {
    expect((await diego.request('GET', path)).status).toBe(503);
  }

  freeDisk();
  expect((await ask()).body.orders).toMatchObject([{ status: 'credited' }]);
});

test('on a full disk the payment page asks to try again', async () => {
  const diego = await server.signIn('diego');
  const order = rechargeOrder({ gateway: 'sandbox', paymentMethod: 'pix' });
  const { checkoutUrl } = (await diego.post('/wallet/recharges', order)).body.order;
  const pay = () => fetch(checkoutUrl, { method: 'POST', body: new URLSearchParams({ decision: 'pay' }) });
  const freeDisk = fillDisk();
  for (const response of [await pay(), await fetch(checkoutUrl)]) {
    expect([response.status, await response.text()]).toEqual([503, expect.stringContaining('Tente novamente')]);
  }
  freeDisk();
  expect(await (await pay()).text()).toContain('Pagamento confirmado');
});

test('responses about accounts and privacy are saved before they are sent', async () => {
  const tested = await startTestServer();
  onTestFinished(() => tested.close());
  const { guest, signIn, service } = tested;
  const [ana, rafael, felipe] = [await signIn('ana'), await signIn('rafael'), await signIn('felipe')];
  await tested.dev('POST', '/svip', { person: ana.id, level: 8 });
  await ana.post('/push/devices', { installationId: 'phone' });
  const { live } = (await felipe.post('/lives', { title: 'Teste ao vivo', category: 'Conversa' })).body;
  const { current } = await rafael.get('/agency/membership');
  const { challengeId } = (await guest.post('/auth/password/forgot', { email: 'luna@orvik.test' })).body;
  const targetId = service.people.findByEmail('kenji@orvik.test')!.id;
  const ban = { action: 'ban', targetId, reason: 'Vendia seguidores', idempotencyKey: randomUUID() };
  const receipt = { requestId: randomUUID(), receiptToken: 'a'.repeat(43) };
  const deletion = { ...receipt, confirmation: 'DELETE', proof: { method: 'password', password: 'orvik1234' } };
  const requests: [user: TestClient, method: string, path: string, body?: object][] = [
    [guest, 'POST', '/auth/password/reset', { challengeId, code: '000000', password: 'uma senha nova' }],
    [ana, 'POST', `/chat/blocks/${targetId}`, { blocked: true }],
    [ana, 'PUT', '/svip/preferences', { anonymousRanking: true }],
    [ana, 'POST', '/me/profile-card', { revision: 1, city: '', eventBadgeIds: [] }],
    [ana, 'DELETE', '/push/devices/phone'],
    [ana, 'POST', '/auth/logout', {}],
    [felipe, 'POST', `/lives/${live.id}/moderation`, ban],
    [rafael, 'POST', `/agency/membership/${current.id}/end`, { version: current.version }],
    [rafael, 'POST', '/me/account-deletion', deletion],
  ];
  const { persistedState } = service;
  const save = persistedState.save!;
  for (const [user, method, path, body] of requests) {
    const { status } = await user.request(method, path, body);
    const unsaved: string[] = [];
    persistedState.save = (changes) => {
      for (const [key] of changes) unsaved.push(key);
      save(changes);
    };
    persistedState.saveNow();
    persistedState.save = save;
    expect({ path, status, unsaved }).toEqual({ path, status: 200, unsaved: [] });
  }
});

test('on a full disk no deletion is confirmed, also not by its receipt', async () => {
  const camila = await server.signIn('camila');
  const receipt = { requestId: randomUUID(), receiptToken: 'a'.repeat(43) };
  const deletion = { ...receipt, confirmation: 'DELETE', proof: { method: 'password', password: 'orvik1234' } };
  const readReceipt = async () => (await server.guest.post('/account-deletion/receipt', receipt)).status;
  server.service.persistedState.saveNow();
  const freeDisk = fillDisk();
  expect((await camila.post('/me/account-deletion', deletion)).status).toBe(503);
  expect(await readReceipt()).toBe(503);
  freeDisk();
  expect(await readReceipt()).toBe(200);
});

test('on a full disk no change of a profile card is confirmed, also not by a retry', async () => {
  const ana = await server.signIn('ana');
  const { revision, residenceCountryCode } = await ana.get('/me/profile-card');
  const card = { revision, bio: 'Moro longe', city: '', residenceCountryCode, eventBadgeIds: [] };
  const freeDisk = fillDisk();
  for (const _ of [1, 2]) expect((await ana.post('/me/profile-card', card)).status).toBe(503);
  freeDisk();
  expect((await ana.post('/me/profile-card', card)).status).toBe(200);
});

test('pending withdrawals and applications to agencies are decided after a restart', async () => {
  const ana = await server.signIn('ana');
  const asked = { code: '482015', message: 'Canto aos sábados', whatsapp: '+55' };
  await ana.post('/agency/membership', asked);
  const bruno = await server.signIn('bruno');
  const plan = { name: 'Farol', kind: 'new', country: 'BR', contactEmail: 'b@orvik.test', platforms: [] };
  await bruno.post('/agency/applications', { ...plan, description: 'Acompanhar dez criadores.' });
  const recipient = { name: 'Ana Beatriz', key: 'ana@orvik.test' };
  const withdrawal = { amountCents: '500', method: 'pix', recipient, revision: 1, requestKey: randomUUID() };
  expect((await ana.post('/wallet/withdrawals', withdrawal)).status).toBe(200);
  await server.restart();
  await server.dev('POST', '/clock', { milliseconds: 31_000 });
  expect((await ana.get('/wallet/withdrawals')).requests[0].status).toBe('paid');
  expect((await ana.get('/agency/membership')).current.status).toBe('active');
  expect((await bruno.get('/agency/applications/me')).application.status).toBe('approved');
});
