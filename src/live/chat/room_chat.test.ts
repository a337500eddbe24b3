import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { maxLiveChatLength as max } from '../../../contract/text_lengths.ts';
import { chatLine, FakeLive, holdTime, pass, person, settle } from '../../testing/fake_live.ts';
import { ChatDraft } from './chat_draft.ts';

let live: FakeLive;

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  live = new FakeLive();
  await live.watch();
});
afterEach(() => {
  live.controller.dispose();
  vi.useRealTimers();
});

const hear = (...messages: object[]) => live.socket.say({ type: 'messages', messages });

test('lines since the user joined are listed once and in order, whether they come from a poll, the socket or a response', async () => {
  hear(chatLine(100), chatLine(103), chatLine(102));
  live.events = { cursor: '104', messages: [chatLine(99), chatLine(101), chatLine(102), chatLine(103), chatLine(104)] };
  await live.controller.sync.refresh();
  hear(chatLine(104), { ...chatLine(105), id: 'no number' });
  expect(live.texts).toEqual(['linha 101', 'linha 102', 'linha 103', 'linha 104']);
});

test('if the join response has no start for the chat, only lines after the first poll are shown', async () => {
  live.join = { chatAfter: null };
  live.events = { cursor: '200', messages: [chatLine(199)] };
  await live.controller.watch('outra');
  await settle();
  live.events = { cursor: '201', messages: [chatLine(201)] };
  await live.controller.sync.refresh();
  expect(live.texts).toEqual(['linha 201']);
});

test('a host who writes in their own live from a second device sees the line', async () => {
  live.live = { host: person('me') };
  live.backend.on('POST', '/lives/:id/chat', () => ({ message: chatLine(301) }));
  await live.controller.watch('minha');
  await live.controller.chat.send('oi');
  expect(live.texts).toEqual(['linha 301']);
});

test("the newest fifty lines are kept, and a repeated line doesn't render again", async () => {
  hear(...Array.from({ length: 60 }, (_, i) => chatLine(101 + i)));
  expect(live.texts).toHaveLength(50);
  const last = live.controller.chat.messages.at(-1);
  hear(chatLine(161));
  expect(live.controller.chat.messages.at(-2)).toBe(last);
  hear(chatLine(105));
  expect(live.texts[0]).toBe('linha 112');
});

test('a retry after a lost response reuses its idempotency key, and a different text gets a new one', async () => {
  live.backend.on('POST', '/lives/:id/chat', () => {
    throw live.backend.offline();
  });
  await expect(live.controller.chat.send(' olá   a\ntodos ')).rejects.toThrow();
  await expect(live.controller.chat.send('olá a todos')).rejects.toThrow();
  await expect(live.controller.chat.send('tchau')).rejects.toThrow();
  live.backend.on('POST', '/lives/:id/chat', ({ body }) => ({ message: chatLine(130, String(body?.text)) }));
  await live.controller.chat.send('tchau');
  await live.controller.chat.send('tchau');
  const sent = live.backend.sent('POST', '/lives/:id/chat').map(({ body }) => body);
  const keys = sent.map((body) => body?.idempotencyKey);
  expect(sent[0]?.text).toBe('olá a todos');
  expect([keys[1] === keys[0], keys[2] === keys[1], keys[3] === keys[2], keys[4] === keys[3]]).toEqual([
    true,
    false,
    true,
    false,
  ]);
  expect(live.texts).toEqual(['tchau']);
  expect(live.controller.chat.sending).toBe(false);
});

test.each([
  ['is sent even if the user has left the room', false, ['boa noite', 'tchau']],
  ['is dropped after a sign-out, because it would be sent as another user', true, ['boa noite']],
])('a line that is queued behind another one %s', async (_, signsOut, sent) => {
  const { chat, api } = live.controller;
  let respond = () => {};
  live.backend.on('POST', '/lives/:id/chat', async () => {
    await new Promise<void>((resolve) => (respond = resolve));
    return {};
  });
  const draft = new ChatDraft();
  draft.value = 'boa noite';
  const sending = draft.send(chat).catch(() => {});
  draft.value = 'boa noite tchau';
  void draft.send(chat);
  await settle();
  void live.controller.close();
  if (signsOut) await api.clearSession();
  respond();
  await settle();
  respond();
  await sending;
  expect(live.backend.sent('POST', '/lives/:id/chat').map(({ body }) => body?.text)).toEqual(sent);
});

test("length is counted in visible characters, and lines that can't be sent are refused", async () => {
  live.backend.on('POST', '/lives/:id/chat', () => ({ message: chatLine(130) }));
  await live.controller.chat.send('👋🏽'.repeat(max));
  await expect(live.controller.chat.send('👋🏽'.repeat(max + 1))).rejects.toMatchObject({
    code: 'LIVE_CHAT_TOO_LONG',
    message: `Use no máximo ${max} caracteres por mensagem.`,
  });
  await live.controller.chat.send(' \n ');
  live.events = { moderation: { mutedUntil: '2026-12-30T12:01:00Z' } };
  await live.controller.sync.refresh();
  await expect(live.controller.chat.send('oi')).rejects.toThrow('Seu chat está temporariamente silenciado nesta live.');
  await pass(60_000);
  await live.controller.chat.send('oi');
  expect(live.count('POST', '/lives/:id/chat')).toBe(2);
});

test('lines are animated until the presence of their author expires, and listeners are notified then', async () => {
  const presence = { userId: 'rui', joinedAt: '2026-12-30T11:59:00Z', expiresAt: '2026-12-30T12:00:05Z' };
  live.socket.say({ type: 'chat_presence', serverTime: '2026-12-30T12:00:00Z', chatPresence: [presence] });
  live.socket.say({ type: 'chat_presence', serverTime: '2026-12-30T11:59:59Z', chatPresence: [] });
  hear(
    chatLine(101),
    { ...chatLine(102), createdAt: '2026-12-30T11:58:00Z' },
    { ...chatLine(103), user: person('leo') },
  );
  const animated = () => live.controller.chat.messages.map((message) => live.controller.chat.canAnimate(message));
  expect(animated()).toEqual([true, false, false]);
  const heard = vi.fn();
  live.controller.subscribe(heard);
  await vi.advanceTimersByTimeAsync(5_005);
  expect(heard).toHaveBeenCalled();
  expect(animated()).toEqual([false, false, false]);
});
