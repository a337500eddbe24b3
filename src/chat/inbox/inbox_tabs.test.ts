import { expect, test } from 'vitest';
import { searchText } from '../../toolkit/search_text.ts';
import { ChatConversation } from '../conversation_types.ts';
import { type InboxTab, inboxConversations, pendingRequests } from './inbox_tabs.ts';

const conversation = (name: string, requestStatus = 'accepted', requestDirection?: string) =>
  new ChatConversation({
    id: name,
    requestStatus,
    requestDirection,
    user: { displayName: name, publicId: `A-${name}` },
  });
const all = [
  conversation('Bia'),
  conversation('Caio', 'pending', 'incoming'),
  conversation('Davi', 'declined', 'incoming'),
  conversation('Eva', 'pending', 'outgoing'),
];

test.each<[InboxTab, string, string[]]>([
  ['conversations', '', ['Bia', 'Eva']],
  ['requests', '', ['Caio', 'Davi']],
  ['conversations', 'bi', ['Bia']],
  ['requests', 'bi', []],
  // The public id is compared with upper and lower case.
  ['conversations', 'a-', []],
])('the tab %s with the search "%s"', (tab, query, names) => {
  expect(inboxConversations(all, tab, query).map(({ id }) => id)).toEqual(names);
});

test.each(['işil', 'IŞIL', 'ışıl'])('"%s" finds a name with any of the Turkish "i"', (query) => {
  expect(inboxConversations([conversation('İlker Işıl')], 'conversations', searchText(query))).toHaveLength(1);
});

test('only pending requests are counted', () => {
  expect(pendingRequests(all)).toBe(1);
});
