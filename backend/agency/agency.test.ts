import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { hour } from '../../contract/durations.ts';
import { GiftHistory } from '../gifts/gift_history.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';

let server: TestServer;
let ana: TestUser;
let bruno: TestUser;
beforeEach(async () => {
  server = await startTestServer();
  ana = await server.signIn('ana');
  bruno = await server.signIn('bruno');
});
afterEach(() => server.close());

const get = (path: string, user = ana) => user.get(`/agency${path}`);
const post = (path: string, body: object, user = ana) => user.post(`/agency${path}`, body);
const wait = (seconds: number) => server.dev('POST', '/clock', { milliseconds: seconds * 1000 });

const plan = {
  name: 'Farol',
  kind: 'new',
  country: 'BR',
  contactEmail: 'ana@orvik.test',
  description: 'Acompanhar dez criadores de perto.',
  platforms: [],
};

test('an application is reviewed after a while, and can be corrected until it is approved', async () => {
  const reviewed = async (name: string) => {
    expect((await post('/applications', { ...plan, name })).body.application.status).toBe('pending');
    await wait(31);
    return (await get('/applications/me')).application;
  };
  expect(await get('/applications/me')).toEqual({ application: null });
  const mended = await reviewed('Farol ajustar');
  expect(mended).toMatchObject({ status: 'changes_requested', reviewReason: expect.stringMatching(/\w/) });
  expect((await post('/applications/cancel', { version: mended.version - 1 })).status).toBe(409);
  expect((await post('/applications/cancel', { version: mended.version })).status).toBe(200);
  // Cancelled before the review is due, so the review must not change it.
  const { version } = (await post('/applications', plan)).body.application;
  await post('/applications/cancel', { version });
  await wait(60);
  expect((await get('/applications/me')).application.status).toBe('cancelled');
  expect((await reviewed('Recusar')).status).toBe('rejected');
  expect((await reviewed('Farol')).status).toBe('approved');
  expect((await post('/applications', plan)).status).toBe(409);
});

test('refuses an incomplete application', async () => {
  const experience = { kind: 'existing', platforms: ['Kwai'], yearsOperating: 1, streamerCount: 3, references: [] };
  for (const wrong of [
    { kind: 'other' },
    { name: 'Orvik Live Oficial' },
    { description: 'Curta demais' },
    { contactEmail: 'ana' },
    { ...experience, references: ['http://a.test'] },
    { ...experience, references: ['https://ana:key@a.test'] },
    { ...experience, references: ['https://a.test'], platforms: [] },
  ]) {
    expect((await post('/applications', { ...plan, ...wrong })).status, JSON.stringify(wrong)).toBe(422);
  }
});

test('an owner sees the team after confirming an authenticator in the portal, which a single-use ticket opens', async () => {
  expect((await post('/portal-access', {})).status).toBe(403);
  await post('/applications', plan);
  await wait(31);
  expect((await ana.get('/agency/dashboard')).error.code).toBe('MFA_SETUP_REQUIRED');
  const { ticket } = (await post('/portal-access', {})).body;
  const submit = (path: string, form: Record<string, string>) =>
    fetch(server.address + path, { method: 'POST', body: new URLSearchParams(form) });
  const arrived = await submit('/agency/', { ticket });
  expect(await arrived.text()).toContain('Farol');
  expect((await submit('/agency/', { ticket })).url).toMatch(/ended$/);
  await submit(new URL(arrived.url).pathname, {});
  const { agency } = await get('/dashboard');

  const give = (at: number) =>
    server.service.get(GiftHistory).add({ at, giverId: ana.id, receiverId: bruno.id, diamonds: 19n });
  const { clock } = server.service;
  give(clock.now());
  await post('/membership', { code: agency.code, message: 'Canto aos sábados', whatsapp: '+55' }, bruno);
  expect((await get('/dashboard')).metrics).toMatchObject({ members: 0, pending: 1 });
  await wait(21);
  // Not what Bruno received before he joined, also if the same user gives him more in this hour.
  give(clock.now());
  expect((await get('/dashboard')).metrics).toEqual({ members: 1, pending: 0, diamonds: '0' });
  give(clock.now() + hour);
  expect((await get('/dashboard')).metrics.diamonds).toBe('19');

  const { challengeId } = (await server.guest.post('/auth/password/forgot', { email: 'ana@orvik.test' })).body;
  await server.guest.post('/auth/password/reset', { challengeId, code: '000000', password: 'nova senha' });
  expect((await submit(new URL(arrived.url).pathname, {})).url).toMatch(/ended$/);
});

test('owners of sample agencies have an approved application, without which the app shows no team', async () => {
  const tested = await startTestServer({ savesState: true });
  onTestFinished(() => tested.close());
  const read = async () => (await get('/applications/me', await tested.signIn('aisha'))).application;
  expect(await read()).toMatchObject({ name: 'Constelação', status: 'approved' });
  // Deletes the sample agencies. With the application alone, the app couldn't show the page.
  await tested.restart({ production: true });
  await tested.restart();
  expect(await read()).toBeNull();
});

test('a user applies to one agency at a time, is reviewed after the presentation, and can leave', async () => {
  const enter = (code: unknown) => post('/membership', { code, message: 'Canto aos sábados', whatsapp: '+55' });
  expect((await enter('905533')).status).toBe(409);
  expect((await enter('482015')).status).toBe(200);
  expect((await enter('730118')).status).toBe(409);
  expect((await get('/membership')).current.agency.whatsapp).toBeNull();
  await wait(21);
  const { current } = await get('/membership');
  const agency = { code: '482015', whatsapp: '+5511988880000' };
  expect(current).toMatchObject({ status: 'active', platformStatus: 'draft', reason: '', agency });
  const present = (film: string) =>
    post(`/membership/${current.id}/presentation`, {
      version: current.version,
      message: 'Canto aos sábados',
      whatsapp: '+55',
      dataBase64: btoa(film),
    });
  const box = (kind: string, content: string) => {
    const size = Buffer.alloc(4);
    size.writeUInt32BE(8 + content.length);
    return size.toString('latin1') + kind + content;
  };
  const start = box('ftyp', 'mp42');
  for (const wrong of ['<script>', `${start}Olá, eu sou a Ana`, start + box('moov', 'hdlr        soun')]) {
    expect((await present(wrong)).status).toBe(422);
  }
  const film = start + box('mdat', '-'.repeat(9_000_000)) + box('moov', 'hdlr        vide');
  expect((await present(film)).status).toBe(200);
  await wait(16);
  const { current: forwarded } = await get('/membership');
  expect(forwarded).toMatchObject({ hasVideo: true, platformStatus: 'submitted' });
  const end = (version: number, user = ana) => post(`/membership/${current.id}/end`, { version }, user);
  expect((await end(forwarded.version, bruno)).status).toBe(404);
  expect((await end(current.version)).status).toBe(409);
  expect((await end(forwarded.version)).status).toBe(200);
  expect(await get('/membership')).toMatchObject({
    current: null,
    history: [{ status: 'left', agency: { whatsapp: null } }],
  });
});
