import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeChat } from '../../testing/fake_chat.ts';
import { holdTime, pass, settle } from '../../testing/fake_live.ts';
import { OfficialChannel } from './official_channel.ts';

let fake: FakeChat;
let channel: OfficialChannel;
let isOnScreen = true;

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  isOnScreen = true;
  fake = new FakeChat();
  fake.backend
    .on('GET', '/official/channels/:id/messages', ({ query }) =>
      query.has('before')
        ? { messages: [{ id: 8, title: 'antes' }], hasMore: false }
        : { messages: [{ id: '10' }, { id: 9, title: 'nove' }], hasMore: true },
    )
    .on('POST', '/official/channels/:id/read', () => ({}));
  await fake.connect();
  channel = new OfficialChannel(fake.chat, 'support', () => isOnScreen);
  await settle();
});
afterEach(() => {
  channel.dispose();
  fake.chat.dispose();
  vi.useRealTimers();
});

const loads = () => fake.backend.sent('GET', '/official/channels/:id/messages').length;
const marks = () => fake.backend.sent('POST', '/official/channels/:id/read').map(({ body }) => body?.messageId);

test('messages are sorted and deduped, and the newest is marked as read', async () => {
  await channel.load({ older: true });
  expect(channel.messages.map(({ id }) => String(id))).toEqual(['8', '9', '10']);
  expect([channel.hasOlder, marks()]).toEqual([false, ['10']]);
  await channel.load();
  expect([channel.messages.length, channel.hasOlder]).toEqual([3, false]);
});

test('a covered channel does not load new messages', async () => {
  isOnScreen = false;
  const before = loads();
  fake.socket.say({ type: 'official' });
  await settle();
  expect(loads()).toBe(before);
  isOnScreen = true;
  fake.socket.say({ type: 'official' });
  await settle();
  expect(loads()).toBe(before + 1);
});

test('a malformed response keeps the known messages and shows an error', async () => {
  fake.backend.on('GET', '/official/channels/:id/messages', () => ({ messages: [{ id: 'onze' }] }));
  await channel.load();
  expect([channel.messages.length, channel.error]).toEqual([2, 'Não foi possível atualizar o canal.']);
});

test('marking messages as read updates the unread count, even if the lists are being loaded meanwhile', async () => {
  await pass(1_000);
  let respond = () => {};
  fake.backend.on('GET', '/official/channels', () => new Promise((resolve) => (respond = () => resolve({}))));
  void fake.chat.refresh();
  await channel.load();
  respond();
  const before = fake.backend.sent('GET', '/official/channels').length;
  await pass(1_000);
  expect(fake.backend.sent('GET', '/official/channels')).toHaveLength(before + 1);
});
