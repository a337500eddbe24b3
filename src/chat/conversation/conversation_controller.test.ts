/*
 * Tests the controller of an open conversation and its outbox against a fake back-end and socket,
 * with time under the tests' control. The handlers set up before each test answer from `stored`
 * and `conversation`, so a test changes what the server knows by assigning to them, and then lets
 * a socket event or a timer make the controller notice. `settle` lets pending work finish and
 * `pass` moves the clock, which is why expectations placed before a `settle` check what happens
 * synchronously. Replacing a handler simulates a refusal or a lost response.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { FakeChat } from '../../testing/fake_chat.ts';
import { holdTime, pass, settle } from '../../testing/fake_live.ts';
import { ConversationController } from './conversation_controller.ts';
import type { Writer } from './conversation_outbox.ts';

let fake: FakeChat;
let open: ConversationController;
let stored: JsonMap[];
let conversation: JsonMap;

const me = { id: 'me', displayName: 'Ana Lima' };
const bia = { id: 'bia', displayName: 'Bia' };
const line = (id: number, more: JsonMap = {}) => ({
  id: `${id}`,
  conversationId: 'c1',
  type: 'text',
  text: `linha ${id}`,
  sender: bia,
  createdAt: new Date().toISOString(),
  ...more,
});

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  fake = new FakeChat();
  stored = [];
  conversation = { id: 'c1', user: bia };
  fake.backend
    .on('GET', '/chat/conversations/:id', () => ({ conversation }))
    .on('GET', '/chat/conversations/:id/messages', ({ query }) => {
      const after = query.get('after');
      const before = query.get('before');
      const known = stored.filter(({ id }) => before === null || Number(id) < Number(before));
      // Without `after`, the page is the newest 50 messages, or the newest 50 older than `before`.
      // With `after`, it is the oldest 50 of the newer ones, so a client that follows page by page
      // leaves no gap.
      if (after === null) return { messages: known.slice(-50), hasMore: known.length > 50 };
      const newer = known.filter(({ id }) => Number(id) > Number(after));
      return { messages: newer.slice(0, 50), hasMore: newer.length > 50 };
    })
    .on('POST', '/chat/conversations/:id/messages', ({ body }) => {
      // Ids start at 1000 to stay clear of the small ones that tests store themselves. The request
      // body is copied in, so `clientMessageId` and `audioId` come back with the message.
      const message = line(1000 + stored.length, { ...body, sender: me });
      stored.push(message);
      return { message };
    });
  await fake.connect();
});
afterEach(() => {
  vi.restoreAllMocks();
  open.dispose();
  fake.chat.dispose();
  vi.useRealTimers();
});

/** Stores nothing. */
const writerWithoutStorage: Writer = {
  readUnconfirmed: () => undefined,
  keepUnconfirmed() {},
  forgetUnconfirmed() {},
  arrived() {},
};

/**
 * The constructor starts the first load itself, so settling is all that is needed to wait for it.
 */
async function start(writer = writerWithoutStorage): Promise<void> {
  open = new ConversationController(fake.chat, 'c1', writer);
  await settle();
}
const texts = () => open.messages.map(({ text }) => text);
const gift = (id: number) => line(id, { type: 'gift', gift: { name: 'Rosa' } });

test('loads the newest page first, then all new messages, and older pages on demand', async () => {
  stored = Array.from({ length: 120 }, (_, i) => line(i + 1));
  await start();
  // Of 120 messages the newest 50 are loaded, 71 to 120, and older ones remain.
  expect([texts().length, texts()[0], open.hasOlder]).toEqual([50, 'linha 71', true]);

  stored.push(...Array.from({ length: 80 }, (_, i) => line(i + 121)));
  // The socket reports only message 200, which appears at once. It doesn't move the cursor, so the
  // refresh still reads on from 120 and fills the gap with 121 to 170 and 171 to 200: 50 + 80 =
  // 130.
  fake.socket.say({ type: 'message', conversationId: 'c1', message: stored.at(-1)! });
  expect(texts().at(-1)).toBe('linha 200');
  await settle();
  expect(texts()).toHaveLength(130);
  // The two older pages are 21 to 70 and 1 to 20. The second is short and ends the history.
  await open.loadOlder();
  await open.loadOlder();
  expect([texts().length, texts()[0], open.hasOlder]).toEqual([200, 'linha 1', false]);
});

test('gifts play when they arrive, not when a conversation is opened', async () => {
  stored = [gift(1)];
  await start();
  expect(open.giftPlayback.current).toBeUndefined();
  stored.push(gift(2), gift(3));
  // Only gift 3 is announced, but the refresh reads everything after gift 1. Gift 2 therefore
  // plays first and gift 3 waits.
  fake.socket.say({ type: 'message', conversationId: 'c1', message: gift(3) });
  await settle();
  expect([open.giftPlayback.current?.id, open.giftPlayback.pendingCount]).toEqual(['2', 1]);
  // A block stops playback and sending immediately, before anything is loaded. The reload then
  // finds a conversation that isn't blocked, so sending is allowed again.
  fake.socket.say({ type: 'block', userId: 'bia' });
  expect([open.giftPlayback.current, open.canSend]).toEqual([undefined, false]);
  await settle();
  expect(open.canSend).toBe(true);
});

test('if the permissions fail to load after a block, they are loaded again with the lists', async () => {
  await start();
  fake.backend.on('GET', '/chat/conversations/:id', () => {
    throw fake.backend.refuse(500);
  });
  // The block concerns somebody else, yet a block event invalidates the permissions of whatever
  // conversation is open.
  fake.socket.say({ type: 'block', userId: 'caio' });
  await settle();
  expect([open.canSend, open.error]).toEqual([false, 'Recusado.']);
  await pass(1_000);
  const attempts = () => fake.backend.sent('GET', '/chat/conversations/:id').length;
  const before = attempts();
  await pass(50_000);
  // Each attempt follows a successful load of the chat lists: two in 50 seconds, and the next
  // within the 25 seconds that follow.
  expect(attempts() - before).toBe(2);
  fake.backend.on('GET', '/chat/conversations/:id', () => ({ conversation }));
  await pass(25_000);
  expect([open.canSend, open.error]).toEqual([true, undefined]);
});

test('a gift that arrives in a hidden tab plays when the user returns', async () => {
  await start();
  const look = (state: DocumentVisibilityState) => {
    vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
    document.dispatchEvent(new Event('visibilitychange'));
  };
  look('hidden');
  stored = [gift(1)];
  fake.socket.say({ type: 'message', conversationId: 'c1', message: gift(1) });
  await settle();
  // The socket's message is merged even in a hidden tab, but the refresh that would play its gift
  // is held back.
  expect([texts().length, open.giftPlayback.current]).toEqual([1, undefined]);
  look('visible');
  await settle();
  expect(open.giftPlayback.current?.id).toBe('1');
});

test('a message whose response was lost is retried with the same id, or confirmed by the socket', async () => {
  const arrived: unknown[] = [];
  // Keeps the unconfirmed message outside the controller, so that a second controller finds it as
  // it would after the page is reopened.
  const store = {
    kept: undefined as string | undefined,
    readUnconfirmed: () => store.kept,
    keepUnconfirmed(message: JsonMap) {
      store.kept = JSON.stringify(message);
    },
    forgetUnconfirmed() {
      store.kept = undefined;
    },
    arrived: ({ text }: JsonMap) => void arrived.push(text),
  };
  await start(store);
  const lose = () => {
    throw fake.backend.offline();
  };
  fake.backend.on('POST', '/chat/conversations/:id/messages', lose);
  expect(await open.outbox.sendText(' oi ')).toBe(false);
  // The back-end may have stored the message although its response was lost. The retry must carry
  // this same id to be recognised as the same message.
  const { clientMessageId } = open.outbox.pending!;

  // Close and reopen the page.
  open.dispose();
  await start(store);
  expect(open.outbox.pending).toMatchObject({ text: 'oi', clientMessageId });
  fake.backend.on('POST', '/chat/conversations/:id/messages', ({ body }) => ({ message: line(5, { ...body }) }));
  expect(await open.outbox.retry()).toBe(true);
  expect(fake.backend.sent('POST', '/chat/conversations/:id/messages').at(-1)?.body).toMatchObject({ clientMessageId });
  expect([open.outbox.pending, store.kept]).toEqual([undefined, undefined]);

  fake.backend.on('POST', '/chat/conversations/:id/messages', lose);
  await open.outbox.sendText('chegou');
  // The retry isn't needed here: the user's own message, coming back with the pending id, confirms
  // it and clears the error.
  fake.socket.say({
    type: 'message',
    conversationId: 'c1',
    message: line(6, { clientMessageId: open.outbox.pending!.clientMessageId, sender: me }),
  });
  expect([open.outbox.pending, open.outbox.sendError]).toEqual([undefined, undefined]);
  expect(arrived).toEqual(['oi', 'chegou']);

  // Retrying stays possible while blocked, so that the user learns the outcome.
  await open.outbox.sendText('talvez');
  conversation = { ...conversation, interactionBlocked: true };
  fake.socket.say({ type: 'block', userId: 'bia' });
  await settle();
  expect([open.canSend, await open.outbox.sendText('nova')]).toEqual([false, false]);
  fake.backend.on('POST', '/chat/conversations/:id/messages', () => {
    throw fake.backend.refuse(403, 'CHAT_BLOCKED', 'Conversa bloqueada.');
  });
  // The refusal settles the question, so nothing stays pending and the reason is shown.
  await open.outbox.retry();
  expect([open.outbox.pending, open.outbox.sendError]).toEqual([undefined, 'Conversa bloqueada.']);
});

test('a voice note is sent even if the conversation is closed during the upload, but not after a sign-out', async () => {
  await start();
  // Runs `during` at the one moment that matters, when the upload has reached the back-end but has
  // no response yet. `asked` signals that moment and `uploaded` holds the response back.
  const leave = async (during: () => void) => {
    const asked = Promise.withResolvers<void>();
    const uploaded = Promise.withResolvers<void>();
    fake.backend.on('POST', '/chat/conversations/:id/audio', async () => {
      asked.resolve();
      await uploaded.promise;
      return { audio: { id: 'nota' } };
    });
    const sending = open.outbox.sendAudio(new Uint8Array(2));
    await asked.promise;
    during();
    uploaded.resolve();
    await sending;
    return stored.map(({ audioId }) => audioId);
  };
  expect(await leave(() => open.dispose())).toEqual(['nota']);
  await start();
  // `stored` still holds the note from the first run, so an unchanged list means that signing out
  // kept the second from being sent.
  expect(await leave(() => fake.signOut())).toEqual(['nota']);
});

// A 409 is final and drops the message. The other three may pass, so the message stays pending.
// All of them show the error.
test.each([
  [409, false],
  [408, true],
  [429, true],
  [503, true],
])('whether a message refused with %i can be retried: %s', async (status, stays) => {
  await start();
  fake.backend.on('POST', '/chat/conversations/:id/messages', () => {
    throw fake.backend.refuse(status);
  });
  await open.outbox.sendText('oi');
  expect(open.outbox.pending !== undefined).toBe(stays);
  expect(open.outbox.sendError).toBe('Recusado.');
});

test('before a contact request is accepted, only one text can be sent', async () => {
  conversation = { ...conversation, requestStatus: 'pending', requestDirection: 'outgoing', canSendMessage: true };
  await start();
  expect(await open.outbox.sendText('oi', '1')).toBe(false);
  expect(await open.outbox.send({ type: 'gift', giftId: 'rose' })).toBe(false);
  expect(await open.outbox.sendText('oi')).toBe(true);
  // The back-end's `canSendMessage` is still true. The controller itself remembers that the
  // introduction was sent.
  expect(open.canSend).toBe(false);
  conversation = { ...conversation, requestStatus: 'accepted' };
  fake.socket.say({ type: 'conversation', conversationId: 'c1' });
  await settle();
  expect(open.canSendMedia).toBe(true);
});

test('the newest message is marked as read once, and again if the request failed', async () => {
  stored = [line(7)];
  await start();
  const reports = () => fake.backend.sent('POST', '/chat/conversations/:id/read').length;
  // No handler exists for this address yet, so the first receipt fails and its mark is withdrawn.
  // The second succeeds and the third is skipped, which makes two requests.
  await open.readVisible();
  fake.backend.on('POST', '/chat/conversations/:id/read', () => ({}));
  await open.readVisible();
  await open.readVisible();
  expect(reports()).toBe(2);
});

test('without a socket, each poll loads at most three pages', async () => {
  stored = [line(1)];
  await start();
  stored.push(...Array.from({ length: 400 }, (_, i) => line(i + 2)));
  fake.socket.break();
  await fake.chat.refresh();
  await settle();
  // The first message plus three pages of 50 make 151; the other 250 wait for later polls.
  expect(texts()).toHaveLength(151);
});

test('signing out empties the conversation', async () => {
  stored = [line(1)];
  await start();
  fake.signOut();
  await pass(1_000);
  expect([open.messages, open.conversation, open.canSend]).toEqual([[], undefined, false]);
});

test('a message that the socket reports before the response is confirmed only once', async () => {
  const arrived = vi.fn();
  await start({ ...writerWithoutStorage, arrived });
  fake.backend.on('POST', '/chat/conversations/:id/messages', ({ body }) => {
    const message = line(5, { ...body, sender: me });
    // Sent from inside the handler, so the socket confirms the message before the response does.
    fake.socket.say({ type: 'message', conversationId: 'c1', message });
    return { message };
  });
  expect(await open.outbox.sendText('k')).toBe(true);
  expect(arrived).toHaveBeenCalledOnce();
});

test('a conversation that is opened before the chat settings are loaded waits for them', async () => {
  fake.signOut();
  const early = new FakeChat();
  early.backend
    .on('GET', '/chat/conversations/:id', () => ({ conversation }))
    .on('GET', '/chat/conversations/:id/messages', () => ({}));
  open = new ConversationController(early.chat, 'c1', writerWithoutStorage);
  // Records at each notification whether chats are enabled, loading is over and yet there is no
  // conversation. A page would take that state for a missing conversation, so it must not occur
  // even briefly.
  const unavailable: boolean[] = [];
  early.chat.subscribe(() => unavailable.push(early.chat.settings.enabled && !open.loading && !open.conversation));
  open.subscribe(() => unavailable.push(early.chat.settings.enabled && !open.loading && !open.conversation));
  await settle();
  expect([open.conversation?.id, unavailable.includes(true)]).toEqual(['c1', false]);
  early.chat.dispose();
});
