import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { JsonMap } from '../data/json.ts';
import { Drafts } from '../session/drafts.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { renderSnackBars } from '../testing/snack_bars.ts';
import { AgencyWork } from './journey/agency_work.ts';
import { TicketWithAgency } from './tickets/agency_ticket.ts';
import { AgencyRequest } from './tickets/new_agency_ticket.ts';

let backend: FakeBackend;
beforeEach(() => {
  backend = new FakeBackend();
});
afterEach(() => sessionStorage.clear());

test('a refused reply is reported after its page was closed', async () => {
  backend
    .on('GET', '/agency/support/:id', () => ({ ticket: { status: 'open', version: 1 } }))
    .on('POST', '/agency/support/:id/reply', () => {
      throw backend.refuse(409, 'TICKET_FULL', 'Este atendimento ficou longo demais.');
    });
  renderSnackBars();
  const support = new TicketWithAgency(backend.api(), new Drafts(backend.session()), 't/1');
  await support.load();
  support.writeReply('Obrigada!');
  const sending = support.send();
  support.dispose();
  await sending;
  await expect.element(page.getByText('Este atendimento ficou longo demais.')).toBeVisible();
});

test('a question whose response was lost counts as sent if its ticket exists', async () => {
  const tickets: JsonMap[] = [{ id: 1, subject: 'Minha meta' }];
  backend.on('GET', '/agency/my-work', () => ({ tickets: [...tickets] }));
  const work = new AgencyWork(backend.api());
  await work.load();
  const ask = () => work.openTicket('a-1', { subject: 'Minha meta', text: 'Posso mudar?' });
  backend.on('POST', '/agency/support', () => {
    throw backend.offline();
  });
  expect(await ask()).toBe(false);
  backend.on('POST', '/agency/support', () => {
    tickets.push({ id: 2, subject: 'Minha meta' });
    throw backend.offline();
  });
  expect(await ask()).toBe(true);
  expect(work.summary!.tickets).toHaveLength(2);

  // The page keeps its cards while the result of the request is unknown.
  backend.on('GET', '/agency/my-work', () => {
    throw backend.offline();
  });
  expect(await ask()).toBe(false);
  expect(work).toMatchObject({ error: undefined, busy: false });
  await work.load();
  expect(work.error).toMatch(/./);
});

test('a reply requires the latest messages: new ones are shown first, then the same text can be sent', async () => {
  const ticket = { subject: 'Minha meta', status: 'open', version: 1 };
  const messages: JsonMap[] = [{ display_name: 'Ana', text: 'Posso mudar?' }];
  backend
    .on('GET', '/agency/support/:id', () => ({ ticket: { ...ticket }, messages: [...messages] }))
    .on('POST', '/agency/support/:id/reply', ({ body }) => {
      if (body!.version !== ticket.version) throw backend.refuse(409);
      messages.push({ display_name: 'Ana', text: body!.text });
      Object.assign(ticket, { version: ticket.version + 1, status: body!.status });
      return {};
    });
  const support = new TicketWithAgency(backend.api(), new Drafts(backend.session()), 't/1');
  await support.load();
  support.writeReply(' ab ');
  await support.send();
  expect(backend.sent('POST', '/agency/support/t%2F1/reply')).toEqual([]);

  Object.assign(ticket, { version: 2, status: 'escalated' });
  messages.push({ display_name: 'Lucas', text: 'Claro.' });
  support.writeReply(' Obrigada! ');
  support.chooseStatus('closed');
  await support.send();
  expect(support).toMatchObject({ reply: ' Obrigada! ', status: 'closed', ticket: { messages: { length: 2 } } });
  await support.send();
  expect(support).toMatchObject({ reply: '', status: 'closed', busy: false, ticket: { messages: { length: 3 } } });
  expect(backend.sent('POST', '/agency/support/t%2F1/reply').at(-1)!.body).toEqual({
    text: 'Obrigada!',
    status: 'closed',
    version: 2,
  });
});

test("an unconfirmed request or reply isn't sent twice, even after the page was reopened", async () => {
  const tickets: JsonMap[] = [{ id: 1, subject: 'Minha meta' }];
  const messages: JsonMap[] = [{ display_name: 'Ana', text: 'Posso mudar?' }];
  let isOffline = false;
  const read = (respond: () => JsonMap) => () => {
    if (isOffline) throw backend.offline();
    return respond();
  };
  const takeUnseen = (list: JsonMap[], entry: JsonMap) => {
    list.push(entry);
    isOffline = true;
    throw backend.offline();
  };
  backend
    .on(
      'GET',
      '/agency/my-work',
      read(() => ({ tickets: [...tickets] })),
    )
    .on(
      'GET',
      '/agency/support/:id',
      read(() => ({ ticket: { status: 'open', version: messages.length }, messages: [...messages] })),
    )
    .on('POST', '/agency/support', ({ body }) => takeUnseen(tickets, { id: 2, subject: body!.subject }))
    .on('POST', '/agency/support/:id/reply', ({ body }) => takeUnseen(messages, { text: body!.text }));
  const drafts = new Drafts(backend.session());

  new AgencyRequest(drafts).edit('subject', ' Minha meta ');
  const ask = async () => {
    const work = new AgencyWork(backend.api());
    await work.load();
    const request = new AgencyRequest(drafts);
    const { before, arrived } = request.send(work.summary!.tickets.map(({ id }) => id));
    const isThere = await work.openTicket('a-1', request.trimmed, before);
    if (isThere) arrived();
    return isThere;
  };
  expect(await ask()).toBe(false);
  isOffline = false;
  expect(await ask()).toBe(true);
  expect([tickets.length, new AgencyRequest(drafts).fields.subject]).toEqual([2, '']);

  const support = new TicketWithAgency(backend.api(), drafts, 't-1');
  await support.load();
  support.writeReply(' Obrigada! ');
  await support.send();
  expect(support.reply).toBe(' Obrigada! ');
  isOffline = false;
  const reopened = new TicketWithAgency(backend.api(), drafts, 't-1');
  await reopened.load();
  expect(reopened).toMatchObject({ reply: '', ticket: { messages: { length: 2 } } });
});
