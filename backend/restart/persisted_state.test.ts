import { randomUUID } from 'node:crypto';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'libsql';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Achievements } from '../frames/achievements.ts';
import { Lives } from '../lives/lives.ts';
import { sampleId, sampleLiveId } from '../people/sample_people.ts';
import { GiftCollections } from '../profiles/gift_collections.ts';
import { startTestService } from '../testing/test_client.ts';

let stateFolder: string;
let service: Awaited<ReturnType<typeof startTestService>>;

beforeEach(async () => {
  stateFolder = await mkdtemp(join(tmpdir(), 'orvik-state-'));
  service = await startTestService({ stateFolder });
});
afterEach(async () => {
  await service.close();
  await rm(stateFolder, { recursive: true });
});

async function restart() {
  await service.close();
  service = await startTestService({ stateFolder });
}

function savedText(): string {
  return JSON.stringify(new Database(join(stateFolder, 'state.db')).prepare('SELECT key, value FROM state').all());
}

const pixel = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

test('a registered user with photo, session, balance and tickets survives a restart', async () => {
  const { body: entered } = await service.api('POST', '/auth/register', {
    email: 'bia@example.com',
    password: 'uma senha boa',
  });
  const token = entered.accessToken;
  const avatarDataUrl = `data:image/png;base64,${pixel}`;
  const { body: profile } = await service.api('POST', '/auth/profile', { displayName: 'Bia', avatarDataUrl }, token);
  // Saved at once, because the earlier photo is already deleted.
  expect(savedText()).toContain(profile.user.avatarUrl);
  await service.api('POST', '/me/legal-acceptance', { version: 3 }, token);
  await service.dev('POST', '/diamonds', { person: 'bia@example.com', amount: 70 });
  const ticket = {
    department: 'support',
    subject: 'Uma dúvida',
    body: 'Como mudo meu nome?',
    requestKey: randomUUID(),
  };
  const { body: opened } = await service.api('POST', '/support/tickets', ticket, token);
  const { body: gone } = await service.dev('POST', '/act-as', { person: 'diego@orvik.test' });
  service.service.deleteAccount(gone.user.id);

  await restart();
  const read = async (path: string) => (await service.api('GET', path, undefined, token)).body;
  expect((await read('/auth/me')).user).toEqual(profile.user);
  expect((await fetch(service.address + profile.user.avatarUrl)).headers.get('content-type')).toBe('image/png');
  expect((await read('/me/legal-acceptance')).required).toBe(false);
  expect((await read('/wallet')).wallet.balance).toBe('70');
  // A retry after a lost response.
  expect((await service.api('POST', '/support/tickets', ticket, token)).body).toEqual(opened);
  await service.dev('POST', '/clock', { milliseconds: 30_000 });
  const { messages } = await read(`/support/tickets/${opened.ticket.id}`);
  expect(messages.map(({ staff }: { staff: boolean }) => staff)).toEqual([false, true]);
  expect((await service.dev('POST', '/act-as', { person: 'diego@orvik.test' })).status).toBe(404);

  const written = savedText();
  expect(written).toContain('bia@example.com');
  for (const secret of [token, 'uma senha boa']) expect(written).not.toContain(secret);
});

test('a live continues with its host, viewers, chat and bans if the host returns in time; otherwise it ends', async () => {
  const host = await service.tokenOf('felipe@orvik.test');
  const viewer = await service.tokenOf('ana@orvik.test');
  const { body } = await service.api('POST', '/lives', { title: 'Teste ao vivo', category: 'Conversa' }, host);
  const path = `/lives/${body.live.id}`;
  const { peerId } = (await service.api('POST', `${path}/join`, {}, host)).body;
  const visit = (await service.api('POST', `${path}/join`, {}, viewer)).body;
  const line = { text: 'Oi, gente', idempotencyKey: randomUUID() };
  const { message } = (await service.api('POST', `${path}/chat`, line, viewer)).body;
  const banned = await service.tokenOf('kenji@orvik.test');
  const targetId = service.service.people.findByEmail('kenji@orvik.test')!.id;
  const ban = { action: 'ban', targetId, reason: 'Vendia seguidores', idempotencyKey: randomUUID() };
  await service.api('POST', `${path}/moderation`, ban, host);

  await restart();
  expect((await service.api('POST', `${path}/join`, {}, banned)).body.error.code).toBe('LIVE_BANNED');
  expect((await service.api('POST', `${path}/chat`, line, viewer)).body.message).toEqual(message);
  const beat = (id: string, token: string) =>
    service.api('POST', `${path}/heartbeat`, { peerId: id, after: visit.chatAfter }, token);
  const news = { messages: [{ type: 'arrival' }, message], live: { viewerCount: 1 } };
  expect((await beat(visit.peerId, viewer)).body).toMatchObject(news);
  await service.dev('POST', '/clock', { milliseconds: 60_000 });
  expect((await beat(peerId, host)).body.live.status).toBe('live');
  await service.dev('POST', '/clock', { milliseconds: 60_000 });
  expect((await beat(peerId, host)).body.live.status).toBe('live');

  await restart();
  await service.dev('POST', '/clock', { milliseconds: 80_000 });
  expect((await service.api('GET', path, undefined, viewer)).body.live.status).toBe('ended');
});

test('a live that an earlier version has saved in a list continues with its chat', async () => {
  const host = await service.tokenOf('felipe@orvik.test');
  const { body } = await service.api('POST', '/lives', { title: 'Teste ao vivo', category: 'Conversa' }, host);
  const path = `/lives/${body.live.id}`;
  const { peerId, chatAfter } = (await service.api('POST', `${path}/join`, {}, host)).body;
  await service.api('POST', `${path}/chat`, { text: 'Oi, gente', idempotencyKey: randomUUID() }, host);
  await service.close();
  const database = new Database(join(stateFolder, 'state.db'));
  database.exec(`
    UPDATE state SET value = json_array(json_set(
      (SELECT value FROM state WHERE key = 'unfinished lives/${body.live.id}'),
      '$.lines', (SELECT json_group_array(json(value)) FROM state WHERE key LIKE 'live lines/%')
    )) WHERE key = 'lives';
    DELETE FROM state WHERE key LIKE 'unfinished lives%' OR key LIKE 'live lines%';
  `);
  database.close();

  service = await startTestService({ stateFolder });
  for (let start = 0; start < 2; start++) {
    const { live, messages } = (await service.api('POST', `${path}/heartbeat`, { peerId, after: chatAfter }, host))
      .body;
    expect(live).toMatchObject({ title: 'Teste ao vivo', status: 'live' });
    expect(messages.at(-1)).toMatchObject({ text: 'Oi, gente' });
    await restart();
  }
});

test('only the latest lines of a chat are saved, until the live ends', () => {
  const lives = service.service.get(Lives);
  const person = service.service.people.get(sampleId(1));
  const live = lives.create(person, { title: 'Teste', category: 'Conversa', source: 'camera' });
  for (let count = 0; count < 250; count++) lives.addMessage(live, { type: 'chat', text: `${count}`, person });
  expect([...lives.lines.values()]).toEqual(live.events.read());
  expect(lives.lines.size).toBe(200);
  lives.end(live);
  expect(lives.lines.size).toBe(0);
});

test('the chest of a live still opens after a restart, and pays its winner once', async () => {
  const [host, viewer] = await Promise.all(['felipe', 'ana'].map((name) => service.tokenOf(`${name}@orvik.test`)));
  const { body } = await service.api('POST', '/lives', { title: 'Com baú', category: 'Conversa' }, host);
  const path = `/lives/${body.live.id}`;
  const join = async (token?: string) => (await service.api('POST', `${path}/join`, {}, token)).body.peerId;
  const peers = [
    { token: host, peerId: await join(host) },
    { token: viewer, peerId: await join(viewer) },
  ];
  const order = { giftId: 'crown', giftRevision: 1, quantity: 1, idempotencyKey: randomUUID() };
  await service.api('POST', `${path}/gifts`, order, viewer);
  const read = async () => (await service.api('GET', `${path}/special-chests`, undefined, viewer)).body.chest;
  const { id } = await read();

  await restart();
  expect(await read()).toMatchObject({ id, status: 'waiting' });
  for (let third = 0; third < 3; third++) {
    await service.dev('POST', '/clock', { milliseconds: 30_000 });
    for (const { token, peerId } of peers) await service.api('POST', `${path}/heartbeat`, { peerId }, token);
  }
  const claim = async () => {
    const key = { idempotencyKey: randomUUID() };
    const { outcome, diamonds } = (await service.api('POST', `${path}/special-chests/${id}/claim`, key, viewer)).body;
    const { balance } = (await service.api('GET', '/wallet', undefined, viewer)).body.wallet;
    return { outcome, diamonds, balance };
  };
  const won = await claim();
  expect(won.outcome).toBe('won');
  await restart();
  expect(await claim()).toEqual(won);
});

test('a gift saves only what it has changed', async () => {
  const token = await service.tokenOf('camila@orvik.test');
  const { persistedState, people, sessions, follows } = service.service;
  const lives = service.service.get(Lives);
  let liveId = '';
  for (let count = 0; count < 500; count++) {
    const person = people.add({ createdAt: '' });
    const { id } = person;
    const live = lives.create(person, { title: 'Teste', category: 'Conversa', source: 'camera' });
    lives.join(live, person);
    liveId = live.id;
    sessions.open({ personId: id, device: '', createdAt: '' });
    follows.set(id, sampleId(0), true);
    service.service.get(GiftCollections).add(id, 'sent', 'rose', 1);
    service.service.get(Achievements).addGift(id, 1n);
  }
  persistedState.saveNow();
  const { save } = persistedState;
  let written = '';
  persistedState.save = (changes) => {
    written += [...changes].join();
    save?.(changes);
  };
  const order = { giftId: 'rose', giftRevision: 1, quantity: 3, idempotencyKey: randomUUID() };
  await service.api('POST', `/lives/${liveId}/gifts`, order, token);
  expect(written).toContain(order.idempotencyKey);
  expect(written).toContain(`unfinished lives/${liveId}`);
  expect(written.length).toBeLessThan(20_000);
});

test('on a full disk no gift is confirmed, nor any later one', async () => {
  const token = await service.tokenOf('camila@orvik.test');
  const give = (idempotencyKey: string) => {
    const order = { giftId: 'rose', giftRevision: 1, quantity: 3, idempotencyKey };
    return service.api('POST', `/lives/${sampleLiveId('kitchen')}/gifts`, order, token);
  };
  const balance = async () => Number((await service.api('GET', '/wallet', undefined, token)).body.balance);
  const before = await balance();
  const { persistedState } = service.service;
  const { save } = persistedState;
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  persistedState.save = () => {
    throw new Error('ENOSPC: no space left on device, write');
  };
  const [first, second] = [randomUUID(), randomUUID()];
  expect([(await give(first)).status, (await give(first)).status, (await give(second)).status]).toEqual([
    503, 503, 503,
  ]);
  expect(before - (await balance())).toBe(57);

  persistedState.save = save;
  report.mockRestore();
  expect([(await give(first)).status, before - (await balance())]).toEqual([200, 57]);
  expect([(await give(second)).status, before - (await balance())]).toEqual([200, 114]);
});

test('responses about accounts and privacy are saved before they are sent', async () => {
  const { api, dev, tokenOf, close, service: tested } = await startTestService();
  const [ana, rafael, felipe] = await Promise.all(
    ['ana', 'rafael', 'felipe'].map((name) => tokenOf(`${name}@orvik.test`)),
  );
  await dev('POST', '/svip', { person: 'ana@orvik.test', level: 8 });
  await api('POST', '/push/devices', { installationId: 'phone' }, ana);
  const { live } = (await api('POST', '/lives', { title: 'Teste ao vivo', category: 'Conversa' }, felipe)).body;
  const { current } = (await api('GET', '/agency/membership', undefined, rafael)).body;
  const { challengeId } = (await api('POST', '/auth/password/forgot', { email: 'luna@orvik.test' })).body;
  const targetId = tested.people.findByEmail('kenji@orvik.test')!.id;
  const ban = { action: 'ban', targetId, reason: 'Vendia seguidores', idempotencyKey: randomUUID() };
  const receipt = { requestId: randomUUID(), receiptToken: 'a'.repeat(43) };
  const deletion = { ...receipt, confirmation: 'DELETE', proof: { method: 'password', password: 'orvik1234' } };
  const requests: [method: string, path: string, body?: object, token?: string][] = [
    ['POST', '/auth/password/reset', { challengeId, code: '000000', password: 'uma senha nova' }],
    ['POST', `/chat/blocks/${targetId}`, { blocked: true }, ana],
    ['PUT', '/svip/preferences', { anonymousRanking: true }, ana],
    ['POST', '/me/profile-card', { revision: 1, city: '', eventBadgeIds: [] }, ana],
    ['DELETE', '/push/devices/phone', undefined, ana],
    ['POST', '/auth/logout', {}, ana],
    ['POST', `/lives/${live.id}/moderation`, ban, felipe],
    ['POST', `/agency/membership/${current.id}/end`, { version: current.version }, rafael],
    ['POST', '/me/account-deletion', deletion, rafael],
  ];
  const { persistedState } = tested;
  const save = persistedState.save!;
  for (const [method, path, body, token] of requests) {
    const { status } = await api(method, path, body, token);
    const unsaved: string[] = [];
    persistedState.save = (changes) => {
      for (const [key] of changes) unsaved.push(key);
      save(changes);
    };
    persistedState.saveNow();
    persistedState.save = save;
    expect({ path, status, unsaved }).toEqual({ path, status: 200, unsaved: [] });
  }
  await close();
});

test('on a full disk no deletion is confirmed, also not by its receipt', async () => {
  const token = await service.tokenOf('camila@orvik.test');
  const receipt = { requestId: randomUUID(), receiptToken: 'a'.repeat(43) };
  const deletion = { ...receipt, confirmation: 'DELETE', proof: { method: 'password', password: 'orvik1234' } };
  const readReceipt = async () => (await service.api('POST', '/account-deletion/receipt', receipt)).status;
  const { persistedState } = service.service;
  persistedState.saveNow();
  const { save } = persistedState;
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  persistedState.save = () => {
    throw new Error('ENOSPC: no space left on device, write');
  };
  expect((await service.api('POST', '/me/account-deletion', deletion, token)).status).toBe(503);
  expect(await readReceipt()).toBe(503);
  persistedState.save = save;
  report.mockRestore();
  expect(await readReceipt()).toBe(200);
});

test('pending withdrawals and applications to agencies are decided after a restart', async () => {
  const ana = await service.tokenOf('ana@orvik.test');
  const asked = { code: '482015', message: 'Canto aos sábados', whatsapp: '+55' };
  await service.api('POST', '/agency/membership', asked, ana);
  const bruno = await service.tokenOf('bruno@orvik.test');
  const plan = { name: 'Farol', kind: 'new', country: 'BR', contactEmail: 'b@orvik.test', platforms: [] };
  await service.api('POST', '/agency/applications', { ...plan, description: 'Acompanhar dez criadores.' }, bruno);
  const recipient = { name: 'Ana Beatriz', key: 'ana@orvik.test' };
  const withdrawal = { amountCents: '500', method: 'pix', recipient, revision: 1, requestKey: randomUUID() };
  expect((await service.api('POST', '/wallet/withdrawals', withdrawal, ana)).status).toBe(200);
  await restart();
  await service.dev('POST', '/clock', { milliseconds: 31_000 });
  expect((await service.api('GET', '/wallet/withdrawals', undefined, ana)).body.requests[0].status).toBe('paid');
  expect((await service.api('GET', '/agency/membership', undefined, ana)).body.current.status).toBe('active');
  expect((await service.api('GET', '/agency/applications/me', undefined, bruno)).body.application.status).toBe(
    'approved',
  );
});
