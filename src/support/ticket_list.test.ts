import { expect, test } from 'vitest';
import { FakeBackend } from '../testing/fake_backend.ts';
import { TicketList } from './ticket_list.ts';

test('a refresh adds new tickets and keeps the further pages', async () => {
  const stored = ['d', 'c', 'b', 'a'];
  const backend = new FakeBackend().on('GET', '/support/tickets', ({ query }) => {
    const offset = Number(query.get('offset'));
    const page = stored.slice(offset, offset + 2);
    return { tickets: page.map((id) => ({ id, subject: id, status: 'open' })), hasMore: offset + 2 < stored.length };
  });
  const list = new TicketList(backend.api());
  const state = () => [list.value?.tickets.map(({ id }) => id).join(''), list.value?.hasMore];
  await list.load();
  expect(state()).toEqual(['dc', true]);
  stored.unshift('e');
  await list.load({ append: true });
  expect(state()).toEqual(['dcb', true]);
  await list.load({ quiet: true });
  expect(state()).toEqual(['edcb', true]);
  await list.load({ append: true });
  expect(state()).toEqual(['edcba', false]);
  await list.load();
  expect(state()).toEqual(['edcba', false]);
});
