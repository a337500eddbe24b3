import { randomUUID } from 'node:crypto';
import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { startTestServer, type TestServer } from '../testing/test_client.ts';
import { Chats } from './chats.ts';
import { waveOf } from './wave.ts';

let server: TestServer;
let stateFolder: string;

beforeAll(async () => {
  stateFolder = await mkdtemp(join(tmpdir(), 'orvik-chat-'));
  server = await startTestServer({ stateFolder });
});
afterAll(async () => {
  await server.close();
  await rm(stateFolder, { recursive: true });
});

/** Opens a conversation between two users who have none yet. Each test uses its own pair. */
async function pair(one: string, other: string, { accepted = true } = {}) {
  const [from, to] = await Promise.all([one, other].map(signedIn));
  const { body } = await from!.post('/chat/conversations', { userId: to!.id });
  const path = `/chat/conversations/${body.conversation.id}`;
  if (accepted) {
    await from!.say(path, 'Oi! Vi você na live');
    await to!.post(`${path}/request`, { action: 'accept' });
  }
  return { from: from!, to: to!, path, id: body.conversation.id as string };
}

async function signedIn(name: string) {
  const user = await server.signIn(name);
  return {
    ...user,
    say: (path: string, text: string, more: object = {}) =>
      user.post(`${path}/messages`, { type: 'text', text, clientMessageId: randomUUID(), ...more }),
  };
}

test('a user can only write to so many strangers an hour', async () => {
  const { people, clock } = server.service;
  const newcomer = () => people.add({ displayName: 'Leitora', createdAt: clock.iso() }).id;
  const { post, say } = await signedIn(newcomer());
  const introduce = async () => {
    const { body } = await post('/chat/conversations', { userId: newcomer() });
    return (await say(`/chat/conversations/${body.conversation.id}`, 'Clique aqui')).status;
  };
  for (let count = 0; count < 50; count++) expect(await introduce()).toBe(200);
  expect(await introduce()).toBe(429);
});

test('a stranger can send one introduction; everything else requires that it is accepted', async () => {
  const { from, to, path, id } = await pair('diego', 'aisha', { accepted: false });
  const listOf = async (person: typeof from) =>
    (await person.get('/chat/conversations')).conversations.find((entry: { id: string }) => entry.id === id);
  expect(await listOf(from)).toMatchObject({ requestDirection: 'outgoing', canSendMessage: true, lastMessage: null });
  expect(await listOf(to)).toBeUndefined();

  const gift = { type: 'gift', giftId: 'spark', giftRevision: 1, quantity: 1, clientMessageId: randomUUID() };
  expect((await from.post(`${path}/messages`, gift)).body.error.code).toBe('CHAT_REQUEST_PENDING');
  expect((await from.say(path, 'Oi!')).body.conversation).toMatchObject({
    canSendMessage: false,
    requestMessageSent: true,
  });
  for (const person of [from, to]) {
    expect((await person.say(path, 'E aí?')).body.error.code).toBe('CHAT_REQUEST_PENDING');
  }
  expect(await listOf(to)).toMatchObject({ requestStatus: 'pending', requestDirection: 'incoming', unreadCount: 1 });
  expect((await from.post(`${path}/request`, { action: 'accept' })).status).toBe(409);

  await to.post(`${path}/request`, { action: 'decline' });
  expect((await from.say(path, 'Oi?')).body.error.code).toBe('CHAT_REQUEST_DECLINED');
  expect((await listOf(to)).unreadCount).toBe(0);
  const { conversation } = (await to.post(`${path}/request`, { action: 'accept' })).body;
  expect(conversation).toMatchObject({ requestStatus: 'accepted', requestDirection: null, canSendMessage: true });
  expect((await to.say(path, 'Mudei de ideia')).status).toBe(200);
});

test('a message whose response was lost is stored once, and both users are told at once', async () => {
  const { from, to, path, id } = await pair('bruno', 'marina');
  const { received } = await to.openSocket('/chat');
  const key = { clientMessageId: randomUUID() };
  await server.dev('POST', '/drop', { path: '/chat/conversations/:id/messages', when: 'after' });
  await expect(from.say(path, 'Chegou?', key)).rejects.toThrow();
  const answers = await Promise.all([1, 2].map(() => from.say(path, 'Chegou?', key)));
  expect(answers[0]!.body.message).toEqual(answers[1]!.body.message);
  const { messages } = await to.get(`${path}/messages`);
  expect(messages.map(({ text }: { text: string }) => text)).toEqual(['Oi! Vi você na live', 'Chegou?']);
  expect(received.filter(({ type }) => type === 'message')).toEqual([
    { type: 'message', conversationId: id, message: messages[1] },
  ]);

  const { received: receivedBySender } = await from.openSocket('/chat');
  await to.post(`${path}/read`, { messageId: messages[1].id });
  await vi.waitFor(() => expect(receivedBySender).toContainEqual({ type: 'read', conversationId: id }));
  expect((await from.get(path)).conversation.peerReadId).toBe(messages[1].id);
  expect((await to.get(path)).conversation.unreadCount).toBe(0);
});

test('pages load after or before a message id, without gaps', async () => {
  const { from, to, path } = await pair('noah', 'priya');
  for (const text of ['2', '3', '4', '5']) await from.say(path, text);
  const read = async (query: string) => {
    const { messages, hasMore } = await to.get(`${path}/messages?limit=2${query}`);
    return { ids: messages.map(({ id }: { id: string }) => id), hasMore };
  };
  const all = (await to.get(`${path}/messages`)).messages.map(({ id }: { id: string }) => id);
  expect(await read('')).toEqual({ ids: all.slice(3), hasMore: true });
  expect(await read(`&before=${all[3]}`)).toEqual({ ids: all.slice(1, 3), hasMore: true });
  expect(await read(`&before=${all[1]}`)).toEqual({ ids: all.slice(0, 1), hasMore: false });
  expect(await read('&after=0')).toEqual({ ids: all.slice(0, 2), hasMore: true });
  expect(await read(`&after=${all[2]}`)).toEqual({ ids: all.slice(3), hasMore: false });
});

const tone = waveOf(Float32Array.from({ length: 24_000 }, (_, index) => Math.sin(index / 10) / 2));

test('only the two users of a conversation can play its voice notes, with a ticket and in ranges', async () => {
  const { from, to, path } = await pair('valentina', 'emeka');
  const upload = (sound: Buffer) => from.post(`${path}/audio`, { dataBase64: sound.toString('base64') });
  for (const broken of [tone.subarray(0, 20_000), Buffer.concat([tone, tone]), Buffer.alloc(30_000)]) {
    expect((await upload(broken)).body.error.code).toBe('INVALID_AUDIO');
  }
  const { audio } = (await upload(tone)).body;
  const send = (person: typeof from) =>
    person.post(`${path}/messages`, { type: 'audio', audioId: audio.id, clientMessageId: randomUUID() });
  expect((await send(to)).body.error.code).toBe('CHAT_AUDIO_NOT_FOUND');
  expect((await send(from)).body.message.audio).toEqual({ id: audio.id, durationMs: 1000 });
  expect((await send(from)).body.error.code).toBe('CHAT_AUDIO_NOT_FOUND');

  const { url } = (await to.post(`/chat/audio/${audio.id}/ticket`)).body;
  expect(url).toMatch(/^\/api\/v1\/chat\/audio\//);
  const part = await fetch(server.address + url, { headers: { Range: 'bytes=44-99' } });
  expect([part.status, part.headers.get('content-type')]).toEqual([206, 'audio/wav']);
  expect(Buffer.from(await part.arrayBuffer())).toEqual(tone.subarray(44, 100));
  await server.dev('POST', '/clock', { milliseconds: 11 * 60_000 });
  expect((await fetch(server.address + url)).status).toBe(404);

  const last = (await to.post(`/chat/audio/${audio.id}/ticket`)).body;
  expect((await fetch(server.address + last.url)).status).toBe(200);
  await to.post('/auth/logout');
  expect((await fetch(server.address + last.url)).status).toBe(404);
});

test('only the newest unsent recordings are kept', async () => {
  const { from, path } = await pair('sofia', 'kenji');
  const files = async () => (await readdir(join(stateFolder, 'voice'))).length;
  const upload = async () => (await from.post(`${path}/audio`, { dataBase64: tone.toString('base64') })).body.audio.id;
  const first = await upload();
  const before = await files();
  const later = [await upload(), await upload(), await upload(), await upload()];
  expect((await files()) - before).toBe(2);
  const send = async (audioId: string) =>
    (await from.post(`${path}/messages`, { type: 'audio', audioId, clientMessageId: randomUUID() })).status;
  expect([await send(first), await send(later.at(-1)!)]).toEqual([404, 200]);
});

test('a very long conversation keeps its latest messages, and deletes recordings of the others', async () => {
  const { from, path, id } = await pair('felipe', 'malik');
  const { audio } = (await from.post(`${path}/audio`, { dataBase64: tone.toString('base64') })).body;
  const note = { type: 'audio', audioId: audio.id, clientMessageId: randomUUID() };
  await from.post(`${path}/messages`, note);
  const chats = server.service.get(Chats);
  const write = () => chats.write(chats.find(id)!, { type: 'text', text: 'Oi', senderId: from.id });
  for (let line = 0; line < 3_000; line += 1) write();
  const first = (await from.get(`${path}/messages?after=0`)).messages;
  expect(first.map(({ type }: { type: string }) => type)).not.toContain('audio');
  expect(await readdir(join(stateFolder, 'voice'))).not.toContain(audio.id);
  // The message did arrive, so a retry must not send it again.
  expect((await from.post(`${path}/messages`, note)).body.error.code).toBe('REQUEST_KEY_REUSED');
});

test('when all conversations together reach their limit, a new message only pushes out older ones of its conversation', async () => {
  const crowded = await startTestServer();
  onTestFinished(() => crowded.close());
  // Saving 200 MB takes long.
  crowded.service.persistedState.save = undefined;
  const { people } = crowded.service;
  const chats = crowded.service.get(Chats);
  const [ana, rafael, ...others] = people.all();
  const write = (senderId: string, text: string) =>
    chats.write(chats.between(ana!.id, senderId), { type: 'text', text, senderId });
  write(rafael!.id, 'Oi');
  const text = 'x'.repeat(4_000);
  const writers = others.slice(0, 17);
  for (const { id } of writers) for (let line = 0; line < 3_000; line += 1) write(id, text);
  write(writers[16]!.id, 'Tchau');
  const kept = chats.all().flatMap(({ messages }) => messages);
  expect(kept.reduce((sum, message) => sum + (message.text?.length ?? 0), 0)).toBeLessThan(200_000_000);
  const textsWith = ({ id }: { id: string }) => chats.between(ana!.id, id).messages.map((message) => message.text);
  expect(textsWith(rafael!).at(-1)).toBe('Oi');
  expect(textsWith(writers[0]!)).toHaveLength(3_000);
  expect(textsWith(writers[16]!)).toEqual(['Tchau']);
});

test('a gift is paid once and earns coins for its receiver, or changes nothing', async () => {
  const { from, to, path } = await pair('yasmin', 'lucas');
  const walletOf = async (person: typeof from) => (await person.get('/wallet')).wallet;
  const give = (details: object) =>
    from.post(`${path}/messages`, {
      type: 'gift',
      giftId: 'rose',
      giftRevision: 1,
      quantity: 10,
      source: 'wallet',
      clientMessageId: randomUUID(),
      ...details,
    });
  const refusals = [
    [{ giftId: 'nothing' }, 'GIFT_UNAVAILABLE'],
    [{ giftRevision: 7 }, 'GIFT_CHANGED'],
    [{ quantity: 0 }, 'INVALID_GIFT_QUANTITY'],
    [{ giftId: 'crown', quantity: 3 }, 'INSUFFICIENT_BALANCE'],
    [{ source: 'inventory' }, 'INSUFFICIENT_GIFT_INVENTORY'],
  ] as const;
  for (const [details, code] of refusals) expect((await give(details)).body.error.code).toBe(code);
  expect((await walletOf(from)).balance).toBe('2000');

  const key = { clientMessageId: randomUUID() };
  for (const _ of [1, 2]) {
    const { gift } = (await give(key)).body.message;
    expect([gift.name, gift.quantity, gift.earnedCoins]).toEqual(['Rosa', 10, undefined]);
  }
  expect((await walletOf(from)).balance).toBe('1810');
  expect((await walletOf(to)).coins.balance).toBe('95');
  expect((await to.get(path)).conversation.lastMessage.gift.earnedCoins).toBe('95');
});

test('other users can’t read, play or change a conversation', async () => {
  const { from, path } = await pair('mateus', 'renata');
  const { audio } = (await from.post(`${path}/audio`, { dataBase64: tone.toString('base64') })).body;
  await from.post(`${path}/messages`, { type: 'audio', audioId: audio.id, clientMessageId: randomUUID() });
  const stranger = await signedIn('vitor');
  const attempts = [
    stranger.request('GET', path),
    stranger.request('GET', `${path}/messages`),
    stranger.say(path, 'Oi'),
    stranger.post(`${path}/read`, { messageId: '9999' }),
    stranger.post(`/chat/audio/${audio.id}/ticket`),
  ];
  for (const attempt of attempts) expect((await attempt).body.error.code).toBe('CHAT_NOT_FOUND');
});

test('a block stops both users from writing, and read receipts, until it is removed', async () => {
  const { from, to, path } = await pair('elisa', 'samuel');
  const { message } = (await from.say(path, 'Você viu isso?')).body;
  const { received } = await from.openSocket('/chat');
  await to.post(`/chat/blocks/${from.id}`, { blocked: true });
  await vi.waitFor(() => expect(received).toContainEqual({ type: 'block', userId: to.id }));
  for (const person of [from, to]) expect((await person.say(path, 'Oi')).body.error.code).toBe('CHAT_BLOCKED');
  expect((await to.get(path)).conversation).toMatchObject({ blockedByMe: true, unreadCount: 0 });
  expect(await from.get(`/users/${to.id}/profile`)).toMatchObject({ blockedByMe: false, interactionBlocked: true });
  expect((await to.get('/chat/blocks')).blocks).toMatchObject([{ user: { id: from.id } }]);
  await to.post(`${path}/read`, { messageId: message.id });
  expect((await from.get(path)).conversation.peerReadId).not.toBe(message.id);

  await from.post(`/chat/blocks/${to.id}`, { blocked: false });
  expect((await from.say(path, 'Oi')).body.error.code).toBe('CHAT_BLOCKED');
  await to.post(`/chat/blocks/${from.id}`, { blocked: false });
  expect((await from.say(path, 'Oi')).status).toBe(200);
});

test.each([
  ['joao', 'João Pedro'],
  ['PEDRO', 'João Pedro'],
  ['mın-j', 'Min-ji Park'],
  ['10482310', 'Ana Beatriz'],
  ['j', undefined],
  ['Novo usuário', undefined],
])('a search for "%s" finds %s first', async (wanted, name) => {
  const { users } = await (await signedIn('ana')).get(`/users/search?q=${encodeURIComponent(wanted)}`);
  expect(users[0]?.displayName).toBe(name);
});

test('a user who searches faster than anybody can type is refused', async () => {
  const [flooding, other] = [await signedIn('helena'), await signedIn('luna')];
  const search = async ({ request }: typeof other) => (await request('GET', '/users/search?q=camila')).status;
  for (let count = 0; count < 32; count += 1) expect(await search(flooding)).toBe(200);
  expect([await search(flooding), await search(other)]).toEqual([429, 200]);
});

test('in the public demonstration, personas are read-only and new accounts can only send texts', async () => {
  const { from, to, path } = await pair('rafael', 'clara');
  onTestFinished(async () => void (await server.dev('POST', '/demo', { enabled: false })));
  const { body } = await server.dev('POST', '/demo', { enabled: true });
  expect(body.enabled).toBe(true);
  expect((await from.get('/chat/conversations')).conversations).not.toHaveLength(0);
  expect((await from.get('/chat/settings')).settings.demoMode).toBe('persona-read-only');
  const refused = [await from.say(path, 'Oi'), await from.post(`/chat/blocks/${to.id}`, { blocked: true })];
  for (const answer of refused) expect(answer.body.error.code).toBe('DEMO_READ_ONLY');

  const account = { email: 'eva@example.com', password: 'uma senha' };
  const visitor = server.withToken((await server.guest.post('/auth/register', account)).body.accessToken);
  const opened = await visitor.post('/chat/conversations', { userId: to.id });
  const own = `/chat/conversations/${opened.body.conversation.id}`;
  expect(
    (await visitor.post(`${own}/messages`, { type: 'text', text: 'Oi', clientMessageId: randomUUID() })).status,
  ).toBe(200);
  expect((await visitor.post(`${own}/audio`, { dataBase64: tone.toString('base64') })).body.error.code).toBe(
    'DEMO_READ_ONLY',
  );
});

test('conversations and recordings survive a restart; those of deleted accounts are removed', async () => {
  const { from, to, path } = await pair('caio', 'beatriz');
  const { audio } = (await from.post(`${path}/audio`, { dataBase64: tone.toString('base64') })).body;
  const message = { type: 'audio', audioId: audio.id, clientMessageId: randomUUID() };
  const sent = await from.post(`${path}/messages`, message);
  await to.post(`/chat/blocks/${(await signedIn('vitor')).id}`, { blocked: true });

  await server.restart();
  expect((await from.post(`${path}/messages`, message)).body).toEqual(sent.body);
  expect((await to.get(`${path}/messages`)).messages).toHaveLength(2);
  expect((await to.get('/chat/blocks')).blocks).toHaveLength(1);
  const { url } = (await to.post(`/chat/audio/${audio.id}/ticket`)).body;
  expect((await fetch(server.address + url)).status).toBe(200);

  server.service.deleteAccount(from.id);
  expect((await to.get(path)).error.code).toBe('CHAT_NOT_FOUND');
  expect((await fetch(server.address + url)).status).toBe(404);
});
