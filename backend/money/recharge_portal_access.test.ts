/*
 * Tests how a browser gets access to the recharge portal, either by a QR code that the app
 * approves or by a user id and a code. Most tests act as both sides: `send` and `read` are the
 * browser, and a signed-in test user is the app. The last test uses `PayAccess` directly, with a
 * service of its own.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { minute } from '../../contract/durations.ts';
import { Service } from '../service.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';
import { PayAccess } from './recharge_portal_access.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

/**
 * Posts a form and returns the address it redirects to. The redirect isn't followed, because that
 * address is what the tests check and visit next.
 */
async function send(path: string, form: Record<string, string> = {}): Promise<string> {
  const body = new URLSearchParams(form);
  return (await fetch(server.address + path, { method: 'POST', body, redirect: 'manual' })).headers.get('location')!;
}
const read = async (path: string) => (await fetch(server.address + path)).text();

test('a browser can recharge only for the user who approved its code', async () => {
  const [ana, other] = [await server.signIn('ana'), await server.signIn('luna')];
  const portal = await send('/portal');
  const qr = /orvik-pay:v1:[\w-]+/.exec(await read(portal))![0];
  const answer = (user: TestUser, approve: boolean) => user.post('/pay/access/approve', { qr, approve });
  // Anybody near the screen can read the code, so it alone must not give access.
  expect(await read(`/portal/${qr.split(':')[2]}`)).toContain('O acesso terminou');

  expect((await ana.post('/pay/access/inspect', { qr })).body.serviceName).toBe('Orvik Pay');
  expect((await answer(ana, true)).status).toBe(200);
  // The same user may repeat an approval, for example after a lost response. Another user can't
  // take over the code afterwards.
  expect((await answer(ana, true)).status).toBe(200);
  expect((await answer(other, true)).body.error.code).toBe('PAY_ACCESS_EXPIRED');
  const shop = await read(portal);
  expect(shop).toContain('Olá, Ana Beatriz');

  // Reads a hidden field from the shop's HTML, and expects the value right after the name.
  const field = (name: string) => new RegExp(`name="${name}" value="([^"]+)"`).exec(shop)![1]!;
  const form = Object.fromEntries(['packageId', 'revision', 'requestKey'].map((name) => [name, field(name)]));
  // Both submissions carry the same request key, so they must lead to one order and one checkout
  // page.
  const [checkout, again] = [await send(portal, form), await send(portal, form)];
  expect(again).toBe(checkout);
  await send(checkout, { decision: 'pay' });
  expect((await ana.get('/wallet')).balance).toBe('12540');

  // After 31 minutes the access has ended, and the same form leads back to the start of the
  // portal.
  await server.dev('POST', '/clock', { milliseconds: 31 * 60_000 });
  expect(await send(portal, form)).toBe('/portal');
});

test('a user can refuse a browser after an approval whose response was lost', async () => {
  const ana = await server.signIn('ana');
  const portal = await send('/portal');
  const qr = /orvik-pay:v1:[\w-]+/.exec(await read(portal))![0];
  // Leaves out `approve` for an inspection, since JSON drops undefined fields.
  const ask = async (step: string, approve?: boolean) =>
    (await ana.post(`/pay/access/${step}`, { qr, approve })).status;
  // Scanning the code again asks for approval again.
  expect([await ask('approve', true), await ask('inspect'), await ask('approve', false)]).toEqual([200, 200, 200]);
  expect(await read(portal)).toContain('Você recusou o acesso');
  // A refused browser stays refused, and the app must not report an approval.
  expect([await ask('inspect'), await ask('approve', true)]).toEqual([410, 410]);
});

test('a browser can also sign in with a user id and the code that the app shows', async () => {
  const rafael = await server.signIn('rafael');
  const { publicId } = (await rafael.get('/auth/me')).user;
  const portal = await send('/portal', { id: publicId });
  const { messages } = await rafael.get('/official/channels/news/messages');
  // The app shows the code at the start of its latest official message.
  const code = /^\d{6}/.exec(messages.at(-1).body)![0];
  // Sends a code that is certainly wrong, even if the real one happens to be 123456.
  await send(portal, { code: code === '123456' ? '654321' : '123456' });
  expect(await read(portal)).toContain('Este código não confere');
  await send(portal, { code });
  expect(await read(portal)).toContain('Olá, Rafael Moura');

  const { challengeId } = (await server.guest.post('/auth/password/forgot', { email: 'rafael@orvik.test' })).body;
  // A new password must also end the access of browsers that were let in before.
  await server.guest.post('/auth/password/reset', { challengeId, code: '000000', password: 'nova senha' });
  expect(await read(portal)).toContain('O acesso terminou');
});

test('a stranger can send codes to few users per hour', async () => {
  const begin = (id: number) => send('/portal', { id: `${id}` });
  // Uses 49 different ids. The 50th is still accepted below, and the 51st is sent back to the
  // start.
  for (let id = 0; id < 49; id += 1) await begin(id);
  // Codes that were entered before don't count, because many users can share one address.
  expect(await begin(49)).toMatch(/^\/portal\/./);
  expect(await begin(50)).toBe('/portal');
});

test('accesses that nobody approves can’t fill the memory', () => {
  const service = new Service({ quiet: true });
  const access = new PayAccess(service);
  const begin = (address: string) => access.begin({ address, isDeveloper: false });
  // It lasts longer than the others, and must not keep them.
  Object.assign(begin('192.168.0.2'), { status: 'approved', expiresAt: service.clock.now() + 30 * minute });
  // Adds 999 accesses to the approved one. With 1000 from this address the next is refused, while
  // another address can still begin.
  for (let count = 1; count < 1_000; count += 1) begin('192.168.0.2');
  expect(() => begin('192.168.0.2')).toThrow();
  begin('192.168.0.3');
  // Long enough for the unapproved accesses to end, but not for the approved one, which has 30
  // minutes.
  service.clock.shift(6 * minute);
  begin('192.168.0.2');
  // What remains is the approved access and the one just begun. The unapproved access of the other
  // address is gone too.
  expect(access.byQr.size).toBe(2);
});
