import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestServer, type TestServer } from '../testing/test_client.ts';

let server: TestServer;

beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

test('a new user gets a welcome message, which stays read', async () => {
  const account = { email: 'lia@example.com', password: 'uma senha boa' };
  const lia = server.withToken((await server.guest.post('/auth/register', account)).body.accessToken);
  const unread = async () =>
    (await lia.get('/official/channels')).channels.map(({ unreadCount }: { unreadCount: number }) => unreadCount);
  expect(await unread()).toEqual([0, 1]);
  const { messages } = await lia.get('/official/channels/news/messages');
  expect(messages[0].title).toContain('Boas-vindas');
  await lia.post('/official/channels/news/read', { messageId: messages[0].id });
  expect(await unread()).toEqual([0, 0]);
});

test('a sign-in code appears where the user is already signed in, and works until it is shown as expired', async () => {
  const ana = await server.signIn('ana');
  const ask = async () => (await server.guest.post('/auth/phone/start', { phone: '+5511999990000' })).body;
  const newest = async () => (await ana.get('/official/channels/news/messages')).messages.at(-1);
  const { challengeId } = await ask();
  // The response is lost, so the code is all that arrives.
  await ask();
  const { body, expired } = await newest();
  const enter = () => server.guest.post('/auth/phone/verify', { challengeId, code: body.slice(0, 6) });
  expect([expired, (await enter()).status]).toEqual([false, 200]);
  await server.dev('POST', '/clock', { milliseconds: 5 * 60_000 });
  expect([(await newest()).expired, (await enter()).status]).toEqual([true, 410]);
});

test('an answer of the support team links to its ticket', async () => {
  const rafael = await server.signIn('rafael');
  const ticket = { department: 'support', subject: 'Sem som', body: 'Não ouço nada na live.', requestKey: 'one' };
  const { id } = (await rafael.post('/support/tickets', ticket)).body.ticket;
  await server.dev('POST', '/clock', { milliseconds: 30_000 });
  expect((await rafael.get('/official/channels/support/messages')).messages).toMatchObject([{ ticketId: id }]);
});
