/*
 * Checks moderation of lives from the outside, with signed-in users sending requests and opening
 * sockets to a test server. The server and its users are shared by the whole file, while `live` is
 * set anew before each test. The helpers read `live` when they are called, so a test that starts
 * another live must assign it before going on. Mutes and removals run out by moving the server's
 * clock, not by waiting.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { openSocket, startTestServer, type TestServer, type TestUser } from '../../testing/test_client.ts';
import { Lives } from '../lives.ts';

let server: TestServer;
let live: string;
const users: Record<string, TestUser> = {};
const ids: Record<string, string> = {};

beforeAll(async () => {
  server = await startTestServer();
  for (const name of ['felipe', 'ana', 'kenji', 'luna', 'omar']) {
    users[name] = await server.signIn(name);
    ids[name] = users[name].id;
  }
});
afterAll(() => server.close());

/** Felipe is the host, and Luna a moderator. */
beforeEach(async () => {
  const lives = server.service.get(Lives);
  // Ends what the previous test left running, so that Felipe has just the one live that is started
  // next.
  for (const room of lives.unfinished()) if (room.host.id === ids.felipe) lives.end(room);
  live = await start('/lives', { category: 'Conversa' });
  // This promotion is the first entry in the history of each new live, and the tests that check
  // the history count it.
  await moderate('felipe', 'promote', 'luna');
});

async function start(path: string, details: object) {
  const { body } = await ask('felipe', 'POST', path, {
    title: 'Teste ao vivo',
    idempotencyKey: randomUUID(),
    ...details,
  });
  // Takes the id from the answer, because `live` still names the earlier live until the caller
  // assigns the result.
  await ask('felipe', 'POST', `/lives/${body.live.id}/join`, {});
  return body.live.id as string;
}

const ask = (who: string, method: string, path: string, body?: object) => users[who]!.request(method, path, body);
const inRoom = (who: string, method: string, path: string, body?: object) =>
  ask(who, method, `/lives/${live}${path}`, body);
/**
 * Uses a new key each time, so that no message counts as a repeat of an earlier one.
 */
const say = (who: string) => inRoom(who, 'POST', '/chat', { text: 'Oi', idempotencyKey: randomUUID() });

function moderate(who: string, action: string, target: string, more: object = {}) {
  // `more` comes last so that a test can replace the reason or the key.
  const order = { action, targetId: ids[target], reason: 'Pedi três vezes', idempotencyKey: randomUUID(), ...more };
  return inRoom(who, 'POST', '/moderation', order);
}

/** Moves the clock forward while the host is active. */
async function pass(minutes: number) {
  // Goes in steps of a minute, with a message from the host before each, so the host is never
  // silent for long: `pass(15)` sends 15 messages and moves the clock by 900,000 ms.
  for (let minute = 0; minute < minutes; minute++) {
    await say('felipe');
    await server.dev('POST', '/clock', { milliseconds: 60_000 });
  }
}

/**
 * Gives undefined when the request succeeds, so comparing it with a code also proves that there
 * was an error.
 */
const code = async (answer: ReturnType<typeof ask>) => (await answer).body.error?.code;

test.each([
  { action: 'remove', refusal: 'LIVE_REMOVED', back: 'time' },
  { action: 'ban', refusal: 'LIVE_BANNED', back: 'unban' },
])(
  '$action closes all of a user’s connections to the live, and prevents rejoining and reading on after its end',
  async ({ action, refusal, back }) => {
    const { peerId } = (await inRoom('ana', 'POST', '/join', {})).body;
    const socket = await users.ana!.openSocket(`/lives/${live}`);
    // Obtained before the removal but not opened until after it, to show that an address in hand
    // is no way back in.
    const unused = await users.ana!.socketAddress(`/lives/${live}`);

    expect((await moderate('luna', action, 'ana')).status).toBe(200);
    expect(await socket.closed).toBe(4403);
    expect(socket.received.at(-1)).toEqual({ type: 'resync' });
    expect(await (await openSocket(unused)).closed).toBe(4401);
    const description = { type: 'offer', sdp: '' };
    const roads: [string, string, object?][] = [
      ['GET', '/events'],
      ['POST', '/heartbeat', { peerId }],
      ['POST', '/join', {}],
      ['POST', '/media', { peerId, description }],
      ['POST', '/socket-ticket', {}],
      ['POST', '/chat', { text: 'Voltei', idempotencyKey: randomUUID() }],
      ['POST', '/likes', { count: 1, idempotencyKey: randomUUID() }],
    ];
    // The path is passed as the message, so a failure tells which of the routes let Ana through.
    for (const [method, path, body] of roads) expect(await code(inRoom('ana', method, path, body)), path).toBe(refusal);
    // The host isn't counted as a viewer and Luna hasn't joined, so the list is empty once Ana's
    // visit is gone.
    expect((await inRoom('felipe', 'GET', '/events')).body.participants).toEqual([]);

    // A removal runs out by itself within five minutes, while a ban lasts until a moderator lifts
    // it.
    if (back === 'time') await pass(5);
    else await moderate('luna', back, 'ana');
    expect((await inRoom('ana', 'POST', '/join', {})).status).toBe(200);

    // Repeated so that the live ends while Ana is shut out. Her heartbeat must then still get the
    // refusal, not an error about the ended live or the missing `peerId`.
    await moderate('luna', action, 'ana');
    await inRoom('felipe', 'POST', '/end', {});
    expect(await code(inRoom('ana', 'POST', '/heartbeat', {}))).toBe(refusal);
  },
);

test('a muted user is told until when, and can write again afterwards', async () => {
  await inRoom('ana', 'POST', '/join', {});
  const { received } = await users.ana!.openSocket(`/lives/${live}`);
  const { body: before } = await say('ana');
  await moderate('felipe', 'mute', 'ana', { durationSeconds: 900 });
  const { mutedUntil } = (await vi.waitUntil(() => received.find(({ moderation }) => moderation))).moderation;
  // `before` was answered ahead of the mute, so the end lies at least the full 900 seconds after
  // it.
  expect(Date.parse(mutedUntil) - Date.parse(before.serverTime)).toBeGreaterThanOrEqual(900_000);
  expect((await inRoom('ana', 'GET', '/events')).body.moderation.mutedUntil).toBe(mutedUntil);
  expect(await code(say('ana'))).toBe('LIVE_CHAT_MUTED');
  // Exactly the length of the mute, 15 × 60 = 900 seconds.
  await pass(15);
  expect((await say('ana')).status).toBe(200);
});

// Luna and Omar are both moderators here, so Luna's attempt to mute Omar shows that moderators
// can't act on each other. The ban with the scope `host` fails even for Felipe, as this live isn't
// an audio room.
test.each([
  { who: 'ana', action: 'mute', target: 'kenji', refusal: 'LIVE_MODERATOR_REQUIRED' },
  { who: 'luna', action: 'ban', target: 'felipe', refusal: 'LIVE_HOST_PROTECTED' },
  { who: 'luna', action: 'unmute', target: 'luna', refusal: 'LIVE_SELF_MODERATION' },
  { who: 'luna', action: 'promote', target: 'ana', refusal: 'LIVE_HOST_REQUIRED' },
  { who: 'luna', action: 'mute', target: 'omar', refusal: 'LIVE_HOST_REQUIRED' },
  { who: 'felipe', action: 'ban', target: 'ana', more: { scope: 'host' }, refusal: 'LIVE_HOST_REQUIRED' },
  { who: 'felipe', action: 'ban', target: 'ana', more: { reason: ' não ' }, refusal: 'INVALID_FIELD' },
  { who: 'felipe', action: 'mute', target: 'ana', more: { durationSeconds: 1e9 }, refusal: 'INVALID_FIELD' },
])('$who may not $action $target', async ({ who, action, target, more, refusal }) => {
  await moderate('felipe', 'promote', 'omar');
  expect(await code(moderate(who, action, target, more))).toBe(refusal);
  const { restrictions, history } = (await inRoom('felipe', 'GET', '/moderation')).body;
  // The two entries are the promotions of Luna and Omar; a refused action leaves neither a
  // restriction nor an entry.
  expect([restrictions, history.length]).toEqual([[], 2]);
});

test('a removed moderator can’t moderate; a repeated action counts once and is in the history', async () => {
  const idempotencyKey = randomUUID();
  // Both requests carry the same key, so the history below must hold a single removal. Arrays in
  // `toMatchObject` have to match in length, so a second one would fail.
  for (const _ of [1, 2]) await moderate('felipe', 'remove', 'luna', { idempotencyKey });
  expect(await code(moderate('luna', 'mute', 'ana'))).toBe('LIVE_REMOVED');
  expect(await code(inRoom('luna', 'GET', '/moderation'))).toBe('LIVE_REMOVED');
  const { body } = await inRoom('felipe', 'GET', '/moderation');
  // Luna stays in the list of moderators while removed; the removal alone takes away her powers.
  expect(body).toMatchObject({
    canManageModerators: true,
    moderators: [{ id: ids.luna }],
    restrictions: [{ id: ids.luna, banned: false, removedUntil: expect.any(String) }],
    history: [{ action: 'remove', target_name: 'Luna Castro', actor_name: 'Felipe Cardoso' }, { action: 'promote' }],
  });
});

test('the host of an audio room can ban a user from all their lives, and only the host can undo it', async () => {
  await inRoom('felipe', 'POST', '/end', {});
  live = await start('/lives/audio', {});
  // Moderators belong to one live, so Luna is promoted again in each new one.
  await moderate('felipe', 'promote', 'luna');
  await moderate('felipe', 'ban', 'ana', { scope: 'host' });
  await inRoom('felipe', 'POST', '/end', {});
  live = await start('/lives', { category: 'Música' });
  await moderate('felipe', 'promote', 'luna');
  // The ban was given in the audio room that has ended, yet it holds in the host's next live,
  // which is of another kind.
  expect(await code(inRoom('ana', 'POST', '/join', {}))).toBe('LIVE_HOST_BANNED');
  expect(await code(moderate('luna', 'unban', 'ana'))).toBe('LIVE_HOST_REQUIRED');
  await moderate('felipe', 'unban', 'ana');
  expect((await inRoom('ana', 'POST', '/join', {})).status).toBe(200);
});
