import { afterEach, beforeEach, expect, test } from 'vitest';
import { Drafts } from '../session/drafts.ts';
import { markShownOnPage } from '../session/outcome_snack_bar.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { NewTicket } from './new_ticket.ts';

let backend: FakeBackend;
let drafts: Drafts;
const open = (reference?: string) => new NewTicket(backend.api(), drafts, reference);
const sent = () => backend.sent('POST', '/support/tickets').map(({ body }) => body!);

beforeEach(() => {
  backend = new FakeBackend();
  drafts = new Drafts(backend.session());
});
afterEach(() => sessionStorage.clear());

test('a subject or text that is too short without its outer spaces is not sent', async () => {
  const ticket = open();
  ticket.edit('subject', '  Olá!  ');
  ticket.edit('body', ' 123456789 ');
  expect(await ticket.send()).toBeUndefined();
  expect(ticket.problems).toEqual({
    subject: 'Descreva o assunto em pelo menos 5 caracteres.',
    body: 'Explique o que aconteceu em pelo menos 10 caracteres.',
  });
  expect(backend.requests).toEqual([]);
});

test('after the page was left, a lost response is retried instead of reported as an error', async () => {
  const arrived = new Map<unknown, string>();
  backend.on('POST', '/support/tickets', ({ body }) => {
    const isFirst = arrived.size === 0;
    arrived.set(body!.requestKey, 't-1');
    if (isFirst) throw backend.offline();
    return { ticket: { id: arrived.get(body!.requestKey) } };
  });
  const ticket = open('mov-17');
  expect(await ticket.send()).toBe('t-1');
  expect([arrived.size, ticket.error]).toEqual([1, undefined]);
});

test('a retry reuses the idempotency key, even from a new page, and changed content gets a new one', async () => {
  backend.on('POST', '/support/tickets', () => {
    throw backend.offline();
  });
  const first = open();
  markShownOnPage(first);
  first.edit('subject', 'Minha conta');
  first.edit('body', 'Não consigo trocar a foto.');
  await first.send();
  expect(first.error).toBeDefined();

  const second = open();
  markShownOnPage(second);
  expect(second.fields).toMatchObject({ subject: 'Minha conta', body: 'Não consigo trocar a foto.' });
  await second.send();
  second.edit('department', 'developer');
  backend.on('POST', '/support/tickets', () => ({ ticket: { id: 't-1' } }));
  expect(await second.send()).toBe('t-1');

  const [lost, repeated, changed] = sent().map(({ requestKey }) => requestKey);
  expect(repeated).toBe(lost);
  expect(changed).not.toBe(lost);
  expect(open().fields).toEqual({ department: 'support', subject: '', body: '' });
});

test('a question about a statement entry can be sent without changes', async () => {
  backend.on('POST', '/support/tickets', () => ({ ticket: { id: 't-2' } }));
  expect(await open('mov-17').send()).toBe('t-2');
  expect(sent()[0]).toMatchObject({
    department: 'finance',
    subject: 'Ajuda com uma movimentação',
    body: 'Referência do extrato: mov-17\n\nDescreva o que aconteceu:',
  });
});
