import { afterEach, beforeEach, expect, test } from 'vitest';
import { Drafts } from '../session/drafts.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { TicketConversation } from './ticket_conversation.ts';

let backend: FakeBackend;
let conversation: TicketConversation;
const message = (id: number | string, body = `m${id}`) => ({ id, staff: false, author: 'Ana', body });
const page = (ids: Array<number | string>, nextBefore: string | null = null) => ({
  ticket: { subject: 'Recarga', status: 'open' },
  messages: ids.map((id) => message(id)),
  hasMore: nextBefore !== null,
  nextBefore,
});
const respond = (content: unknown) => backend.on('GET', '/support/tickets/:id', () => content);
const bodies = () => conversation.messages.map(({ body }) => body).join(' ');

beforeEach(() => {
  backend = new FakeBackend();
  conversation = new TicketConversation(backend.api(), new Drafts(backend.session()), 't-1');
});
afterEach(() => sessionStorage.clear());

test('polls and older pages are merged in the order of their numbers', async () => {
  respond(page([9, '10'], '9'));
  await conversation.load();
  respond(page([7, 8], '7'));
  await conversation.load({ older: true });
  expect(backend.requests.at(-1)?.query.get('before')).toBe('9');

  respond({ ...page([], '10'), messages: [message('10', 'changed'), message(11)] });
  await conversation.load({ quiet: true });
  expect(bodies()).toBe('m7 m8 m9 changed m11');

  respond(page([6]));
  await conversation.load({ older: true });
  expect(backend.requests.at(-1)?.query.get('before')).toBe('7');
  expect(conversation.hasMore).toBe(false);
});

test('parallel refreshes are coalesced into two loads that never overlap', async () => {
  let running = 0;
  backend.on('GET', '/support/tickets/:id', async () => {
    expect(++running).toBe(1);
    await new Promise((resolve) => setTimeout(resolve, 5));
    running--;
    return page([1]);
  });
  await Promise.all([
    conversation.load(),
    conversation.load(),
    conversation.load(),
    conversation.load({ quiet: true }),
  ]);
  expect(backend.requests).toHaveLength(2);
});

test('a reply that was refused stays in the field with its error until it has been sent', async () => {
  respond(page([1]));
  backend.on('POST', '/support/tickets/:id/messages', () => {
    throw backend.refuse(503, 'DOWN', 'Em manutenção.');
  });
  conversation.writeReply('   ');
  expect(await conversation.send()).toBe(false);
  expect(backend.requests).toEqual([]);

  conversation.writeReply(' Obrigada! ');
  expect(await conversation.send()).toBe(false);
  await conversation.load({ quiet: true });
  expect(conversation).toMatchObject({ reply: ' Obrigada! ', error: 'Em manutenção.', sending: false });

  backend.on('POST', '/support/tickets/:id/messages', () => ({}));
  respond(page([1, 2]));
  expect(await conversation.send()).toBe(true);
  expect(conversation).toMatchObject({ reply: '', error: undefined, messages: { length: 2 } });
  const [refused, taken] = backend.sent('POST', '/support/tickets/:id/messages').map(({ body }) => body);
  expect(taken).toEqual(refused);
  expect(taken?.body).toBe('Obrigada!');
});

test("polls don't show errors, but refreshes by the user do", async () => {
  backend.on('GET', '/support/tickets/:id', () => {
    throw backend.refuse(404, 'TICKET_NOT_FOUND', 'Não encontramos este chamado.');
  });
  await conversation.load({ quiet: true });
  expect(conversation.error).toBeUndefined();
  await conversation.load();
  expect(conversation.error).toBe('Não encontramos este chamado.');
});
