import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestService } from '../testing/test_client.ts';

let service: Awaited<ReturnType<typeof startTestService>>;

beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

const reader = (token: string) => async (path: string) => (await service.api('GET', path, undefined, token)).body;

test('a new user gets a welcome message, which stays read', async () => {
  const { body } = await service.api('POST', '/auth/register', { email: 'lia@example.com', password: 'uma senha boa' });
  const read = reader(body.accessToken);
  const unread = async () =>
    (await read('/official/channels')).channels.map(({ unreadCount }: { unreadCount: number }) => unreadCount);
  expect(await unread()).toEqual([0, 1]);
  const { messages } = await read('/official/channels/news/messages');
  expect(messages[0].title).toContain('Boas-vindas');
  await service.api('POST', '/official/channels/news/read', { messageId: messages[0].id }, body.accessToken);
  expect(await unread()).toEqual([0, 0]);
});

test('a sign-in code appears where the user is already signed in, and works until it is shown as expired', async () => {
  const read = reader(await service.tokenOf('ana@orvik.test'));
  const ask = async () => (await service.api('POST', '/auth/phone/start', { phone: '+5511999990000' })).body;
  const newest = async () => (await read('/official/channels/news/messages')).messages.at(-1);
  const { challengeId } = await ask();
  // The response is lost, so the code is all that arrives.
  await ask();
  const { body, expired } = await newest();
  const enter = () => service.api('POST', '/auth/phone/verify', { challengeId, code: body.slice(0, 6) });
  expect([expired, (await enter()).status]).toEqual([false, 200]);
  await service.dev('POST', '/clock', { milliseconds: 5 * 60_000 });
  expect([(await newest()).expired, (await enter()).status]).toEqual([true, 410]);
});

test('an answer of the support team links to its ticket', async () => {
  const token = await service.tokenOf('rafael@orvik.test');
  const ticket = { department: 'support', subject: 'Sem som', body: 'Não ouço nada na live.', requestKey: 'one' };
  const { id } = (await service.api('POST', '/support/tickets', ticket, token)).body.ticket;
  await service.dev('POST', '/clock', { milliseconds: 30_000 });
  expect((await reader(token)('/official/channels/support/messages')).messages).toMatchObject([{ ticketId: id }]);
});
