import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeChat } from '../testing/fake_chat.ts';
import { holdTime, pass, settle } from '../testing/fake_live.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';

let fake: FakeChat;

beforeEach(() => {
  holdTime('2026-12-30T12:00:00Z');
  fake = new FakeChat();
});
afterEach(() => {
  vi.restoreAllMocks();
  appLifecycle.pause(false);
  fake.chat.dispose();
  vi.useRealTimers();
});

const refreshes = () => fake.backend.sent('GET', '/official/channels').length;
const tickets = () => fake.backend.sent('POST', '/chat/socket-ticket').length;

test('the lists and the socket belong to the signed-in user', async () => {
  fake.conversations = [
    { id: 'c1', unreadCount: '2' },
    { id: 'c2', unreadCount: 3 },
  ];
  fake.channels = [{ id: 'support', unreadCount: 4.0 }, { id: 'news' }];
  await fake.connect();
  await pass(1_000);
  const { loaded, connected, unreadCount } = fake.chat;
  expect({ loaded, connected, unreadCount }).toEqual({ loaded: true, connected: true, unreadCount: 9 });

  const { socket } = fake;
  fake.signOut();
  expect([fake.chat.loaded, fake.chat.connected, fake.chat.unreadCount]).toEqual([false, false, 0]);
  expect(socket.closed).toBe(true);
  const before = fake.backend.requests.length;
  await pass(60_000);
  expect(fake.backend.requests).toHaveLength(before);
});

test('a burst of events is debounced into one refresh, and an event during a refresh causes another', async () => {
  await fake.connect();
  await pass(1_000);
  const before = refreshes();
  for (let i = 0; i < 10; i++) {
    fake.socket.say({ type: 'message' });
    await vi.advanceTimersByTimeAsync(50);
  }
  fake.socket.say({ type: 'call' });
  await pass(1_000);
  expect(refreshes()).toBe(before + 1);

  let respond = () => {};
  fake.backend.on('GET', '/official/channels', () => new Promise((resolve) => (respond = () => resolve({}))));
  void fake.chat.refresh();
  fake.socket.say('no JSON');
  await pass(1_000);
  expect(refreshes()).toBe(before + 2);
  respond();
  await pass(1_000);
  expect(refreshes()).toBe(before + 3);
  expect(fake.events.filter(({ type }) => type === 'message')).toHaveLength(10);
});

test('a lost socket reconnects with a backoff of 1, 2, 4, 8 and 16 seconds, which restarts after a connection', async () => {
  await settle();
  const waits: number[] = [];
  for (let attempt = 0; attempt < 6; attempt++) {
    fake.socket.break();
    const before = tickets();
    for (let second = 1; second <= 20 && tickets() === before; second++) {
      await pass(1_000);
      if (tickets() > before) waits.push(second);
    }
  }
  expect(waits).toEqual([1, 2, 4, 8, 16, 16]);
  fake.socket.open();
  fake.socket.break();
  const before = tickets();
  await pass(1_000);
  expect(tickets()).toBe(before + 1);
});

test('after a change of network, missed messages load before a new socket has replaced the old one', async () => {
  await fake.connect();
  const [old] = fake.sockets;
  dispatchEvent(new Event('online'));
  await pass(1_000);
  expect([fake.sockets.length, old!.closed, fake.chat.connected]).toEqual([2, true, false]);
  expect(fake.events.at(-1)).toEqual({ type: 'resync', fallback: true });
  fake.socket.open();
  expect(fake.chat.connected).toBe(true);
});

test('a new message that the socket has not announced shows that the socket is dead', async () => {
  const newestIs = (id: string) => {
    fake.conversations = [{ id: 'c1', lastMessage: { id, type: 'text' } }];
  };
  const reconnects = async () => {
    const before = tickets();
    await pass(26_000);
    return tickets() - before;
  };
  newestIs('9');
  await fake.connect();
  await pass(1_000);
  newestIs('10');
  expect(await reconnects()).toBe(1);

  fake.socket.open();
  await pass(1_000);
  // The socket is faster than the list.
  fake.socket.say({ type: 'message', message: { id: '11' } });
  expect(await reconnects()).toBe(0);

  newestIs('12');
  // Something else has loaded the message before.
  await fake.chat.refresh();
  expect(await reconnects()).toBe(1);
});

test('without a socket, every refresh tells open conversations to poll', async () => {
  await settle();
  const fallbacks = () => fake.events.filter(({ fallback }) => fallback === true).length;
  expect(fallbacks()).toBe(1);
  await fake.connect();
  await fake.chat.refresh();
  expect(fallbacks()).toBe(1);
});

test('disabling chats empties the list at once', async () => {
  fake.conversations = [{ id: 'c1' }];
  await fake.connect();
  fake.socket.say({ type: 'settings', settings: { enabled: false } });
  expect(fake.chat.conversations).toEqual([]);

  fake.backend.on('GET', '/chat/settings', () => {
    throw fake.backend.refuse(403, 'CHAT_UNAVAILABLE', 'Suas conversas estão suspensas.');
  });
  await fake.chat.refresh();
  expect(fake.chat).toMatchObject({ loaded: true, error: 'Suas conversas estão suspensas.' });
  expect(fake.chat.settings.enabled).toBe(false);
});

test('opening a conversation fails if the user signs out meanwhile', async () => {
  await fake.connect();
  fake.backend.on('POST', '/chat/conversations', () => ({ conversation: { id: 'c1' } }));
  expect((await fake.chat.open('bia')).id).toBe('c1');
  const opening = fake.chat.open('bia');
  fake.signOut();
  await expect(opening).rejects.toThrow('A sessão da conversa foi alterada.');
});

test('the socket stays open in a hidden tab, and closes when the device pauses the app', async () => {
  await fake.connect();
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  document.dispatchEvent(new Event('visibilitychange'));
  expect([fake.chat.connected, fake.socket.closed]).toEqual([true, false]);
  fake.socket.break();
  await pass(1_000);
  expect(fake.sockets).toHaveLength(2);
  fake.socket.open();
  appLifecycle.pause(true);
  expect([fake.chat.connected, fake.socket.closed]).toEqual([false, true]);
});
