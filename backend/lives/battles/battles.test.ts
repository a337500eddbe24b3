/*
 * Tests battles and duos from outside, through the routes and sockets of a test server. Before
 * each test, `begin` starts a new server with three hosts in their lives and two viewers; the
 * helpers then act by user name, and `pass` moves the server's clock. Requests don't throw when
 * they are refused: `ask` returns the error code instead of the body, so a step whose result isn't
 * checked can fail unnoticed.
 */
import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RTCPeerConnection } from 'werift';
import { sampleLiveId } from '../../people/sample_people.ts';
import { startTestServer, type TestServer, type TestUser } from '../../testing/test_client.ts';
import { offerOf } from '../../testing/test_peer.ts';

/** Felipe, Omar and Kenji are hosts. Luna watches Felipe, and Ana watches Omar. */
const hosts = ['felipe', 'omar', 'kenji'];
let server: TestServer;
let users: Record<string, TestUser>;
/**
 * Live ids and, below, peer ids are stored under the name of the host. A test may add or replace
 * entries to change what the helpers do.
 */
let lives: Record<string, string>;
let peers: Record<string, string>;

async function begin({ savesState = false } = {}) {
  server = await startTestServer({ savesState });
  // Must be emptied before the sign-ins, as ids from an earlier server mean nothing to this one.
  [users, lives, peers] = [{}, {}, {}];
  for (const name of [...hosts, 'luna', 'ana', 'camila']) users[name] = await server.signIn(name);
  for (const host of hosts) {
    lives[host] = (await ask(host, 'POST', '/lives', { title: 'Teste ao vivo', category: 'Conversa' })).live.id;
    // The peer id is kept because the host's heartbeats in `pass` need it.
    peers[host] = (await ask(host, 'POST', `/lives/${lives[host]}/join`, {})).peerId;
  }
  // Camila is signed in but joins no live, so she can play the outsider.
  await ask('luna', 'POST', `/lives/${lives.felipe}/join`, {});
  await ask('ana', 'POST', `/lives/${lives.omar}/join`, {});
}
beforeEach(() => begin());
afterEach(() => server.close());

/** Returns the response body, or the code of the error. */
async function ask(who: string, method: string, path: string, body?: object) {
  const answer = await users[who]!.request(method, path, body);
  // Any status but 200 is treated as an error with a code in its body.
  return answer.status === 200 ? answer.body : answer.body.error.code;
}
const inLive = (who: string, live: string, path: string, body: object = {}) =>
  ask(who, 'POST', `/lives/${lives[live]}${path}`, body);
const stateOf = (host: string) => ask('camila', 'GET', `/lives/${lives[host]}/pk`);
/**
 * Each call gets its own key and so counts as a new invitation. Tests of repetition pass the key
 * themselves.
 */
const invite = (host: string, target: string, durationSeconds = 180, idempotencyKey: string = randomUUID()) =>
  inLive(host, host, '/pk/invite', { targetRoomId: lives[target], durationSeconds, idempotencyKey });

/**
 * Felipe invites and Omar accepts, so `challengerScore` is Felipe's and `opponentScore` Omar's.
 * The round lasts 180 seconds.
 */
async function fight() {
  const { pk } = await invite('felipe', 'omar');
  return inLive('omar', 'omar', `/pk/${pk.id}/respond`, { accept: true });
}

/**
 * `live` is where the giver is, and `to` names the host whose live receives the gift. They differ
 * for a gift to the opponent.
 */
const give = (who: string, live: string, to: string, giftId = 'rose', idempotencyKey: string = randomUUID()) =>
  inLive(who, live, '/gifts', {
    ...{ giftId, giftRevision: 1, quantity: 1, source: 'wallet', idempotencyKey },
    targetRoomId: lives[to],
  });

/** Moves the clock forward while the hosts keep sending heartbeats. */
async function pass(seconds: number) {
  // Moves in steps of at most 60 seconds, so 181 becomes 60, 60, 60 and 1. In one jump, the hosts
  // would miss their heartbeats and could be taken for gone.
  for (let left = seconds; left > 0; left -= 60) {
    await server.dev('POST', '/clock', { milliseconds: Math.min(60, left) * 1000 });
    // Answers are ignored, so a host whose live has ended doesn't stop the loop.
    for (const host of hosts) await inLive(host, host, '/heartbeat', { peerId: peers[host] });
  }
}

async function socketOf(who: string, live: string) {
  // The array keeps growing while the socket is open, so the returned function filters it again at
  // each call.
  const { received } = await users[who]!.openSocket(`/lives/${lives[live]}`);
  // Others, for example with a new viewer count, are ignored.
  return () => received.filter(({ type }) => type === 'pk');
}

test('a round from invitation to result: both lives are told about each change, and stay together for the next round', async () => {
  // The sockets are opened before the invitation, otherwise the `pending` message would be missed.
  const news = [await socketOf('luna', 'felipe'), await socketOf('ana', 'omar')];
  const started = await fight();
  expect(started).toMatchObject({ pk: { status: 'active', revision: '2' }, duo: { status: 'active' } });
  // The round has 180 seconds, and the limit leaves one for the time between its start and the
  // answer.
  expect(Date.parse(started.pk.endsAt) - Date.parse(started.serverTime)).toBeGreaterThan(179_000);
  await give('luna', 'felipe', 'felipe', 'ball');
  await give('ana', 'omar', 'omar', 'rose');
  // The ball counts 49 for Felipe and the rose 19 for Omar.
  const scores = { challengerScore: '49', opponentScore: '19' };
  for (const received of news) {
    // Four messages: the invitation, its acceptance, and one for each of the two gifts.
    await vi.waitFor(() => expect(received()).toHaveLength(4));
    expect(received().map(({ pk }) => pk!.status)).toEqual(['pending', 'active', 'active', 'active']);
    expect(received().at(-1)).toMatchObject({ pk: scores, duo: { id: started.duo.id } });
  }
  expect((await ask('luna', 'GET', `/lives/${lives.felipe}/events`)).pk).toMatchObject(scores);
  expect((await server.guest.get('/pk?limit=50')).battles).toMatchObject([{ id: started.pk.id }]);

  expect(await inLive('felipe', 'felipe', `/pk/${started.pk.id}/cancel`)).toBe('PK_ROUND_RUNNING');
  expect(await inLive('felipe', 'felipe', `/duo/${started.duo.id}/leave`)).toBe('PK_ROUND_RUNNING');
  // One second longer than the round. The meteor that follows comes too late, so the result must
  // still show 49 to 19.
  await pass(181);
  await give('ana', 'omar', 'omar', 'meteor');
  const result = { status: 'finished', winnerRoomId: lives.felipe, isTie: false, ...scores };
  for (const host of ['felipe', 'omar']) {
    expect(await stateOf(host)).toMatchObject({ pk: result, duo: { id: started.duo.id } });
  }
  expect((await server.guest.get('/pk?limit=50')).battles).toEqual([]);

  const { lives: candidates } = await ask('omar', 'GET', `/lives/${lives.omar}/pk/candidates`);
  // Kenji is live and free, but hosts in a duo can only choose each other.
  expect(candidates.map(({ id }: { id: string }) => id)).toEqual([lives.felipe]);
  const { pk } = await invite('omar', 'felipe', 600);
  const again = await inLive('felipe', 'felipe', `/pk/${pk.id}/respond`, { accept: true });
  // The second round starts at zero, yet keeps the id of the duo.
  expect(again).toMatchObject({ pk: { status: 'active', challengerScore: '0' }, duo: { id: started.duo.id } });
  await pass(601);
  // Nobody gave anything in this round, so 0 to 0 is a tie without a winner.
  expect((await stateOf('omar')).pk).toMatchObject({ winnerRoomId: null, isTie: true });
  await inLive('omar', 'omar', `/duo/${started.duo.id}/leave`);
  // Leaving ends the duo at once, while the result stays visible. After another 181 seconds it is
  // gone too.
  for (const host of ['felipe', 'omar']) expect(await stateOf(host)).toMatchObject({ pk: { isTie: true }, duo: null });
  await pass(181);
  for (const host of ['felipe', 'omar']) expect(await stateOf(host)).toMatchObject({ pk: null, duo: null });
});

test('a host who has deleted the account loses the round, and is no longer shown in either live', async () => {
  const news = await socketOf('luna', 'felipe');
  await fight();
  server.service.deleteAccount(server.service.people.findByEmail('omar@orvik.test')!.id);
  // Socket messages arrive after the deletion has returned, so the test has to wait for them.
  await vi.waitFor(() => expect(news().at(-1)).toMatchObject({ pk: { winnerRoomId: lives.felipe } }));
  expect(await stateOf('felipe')).toMatchObject({ pk: null, duo: null });
  expect(await ask('camila', 'GET', `/lives/${lives.omar}`)).toBe('LIVE_NOT_FOUND');
});

test('a gift to the other live pays its host and counts there once, and both lives show it', async () => {
  // Without a battle, a gift can't go to another live.
  expect(await give('luna', 'felipe', 'omar')).toBe('GIFT_TARGET_UNAVAILABLE');
  await fight();
  const { wallets, people } = server.service;
  const earned = (name: string) => wallets.coins.balance(people.findByEmail(`${name}@orvik.test`)!.id);
  const before = [earned('felipe'), earned('omar')];
  const key = randomUUID();
  // The same key is sent twice, but the balances below may grow only once.
  for (const _ of [1, 2]) await give('luna', 'felipe', 'omar', 'ball', key);
  // Felipe earns nothing, although the giver sits in his live.
  expect([earned('felipe'), earned('omar')]).toEqual([before[0], before[1]! + 24_500_000n]);
  expect((await stateOf('felipe')).pk).toMatchObject({ challengerScore: '0', opponentScore: '49' });
  // Both lives list the gift as a message, but only Omar's adds its 49 to the received diamonds.
  for (const [who, live, received] of [
    ['luna', 'felipe', '0'],
    ['ana', 'omar', '49'],
  ] as const) {
    const { messages, live: room } = await ask(who, 'GET', `/lives/${lives[live]}/events`);
    const gifts = messages.filter(({ type }: { type: string }) => type === 'gift');
    expect(gifts).toMatchObject([{ gift: { id: 'ball', targetRoomId: lives.omar } }]);
    expect(room.receivedDiamonds).toBe(received);
  }
  // A host can't give to their own live, but may give to the opponent's.
  expect(await give('omar', 'omar', 'omar')).toBe('LIVE_OWN_GIFT');
  expect(await give('omar', 'omar', 'felipe')).toMatchObject({ message: { type: 'gift' } });
  expect(await give('luna', 'felipe', 'kenji')).toBe('GIFT_TARGET_UNAVAILABLE');
});

test('only its two hosts see an invitation; it doesn’t reach busy hosts, and expires after half a minute', async () => {
  const { pk } = await invite('felipe', 'omar');
  // `live` differs from `who` only for Ana, who tries to answer in the live she watches.
  const respond = (who: string, live = who) => inLive(who, live, `/pk/${pk.id}/respond`, { accept: true });
  expect(await respond('ana', 'omar')).toBe('LIVE_HOST_REQUIRED');
  // Neither the inviting host nor an uninvolved one can accept, and the invited host can't cancel
  // in place of declining.
  expect(await respond('felipe')).toBe('PK_INVITATION_OVER');
  expect(await respond('kenji')).toBe('PK_INVITATION_OVER');
  expect(await inLive('omar', 'omar', `/pk/${pk.id}/cancel`)).toBe('PK_INVITATION_OVER');
  // A pending invitation already makes both sides busy: Omar can't be invited by a third host, and
  // Felipe can't send a second one.
  expect(await invite('kenji', 'omar')).toBe('PK_OPPONENT_UNAVAILABLE');
  expect(await invite('felipe', 'kenji')).toBe('PK_UNDER_WAY');
  expect(await invite('kenji', 'kenji')).toBe('PK_OPPONENT_UNAVAILABLE');
  await pass(31);
  expect(await stateOf('omar')).toMatchObject({ pk: { id: pk.id, status: 'expired' }, duo: null });
  expect(await respond('omar')).toBe('PK_INVITATION_OVER');

  // A refused invitation can be repeated with the same key. A successful one happens once.
  const key = randomUUID();
  const { pk: other } = await invite('omar', 'felipe');
  expect(await invite('kenji', 'omar', 300, key)).toBe('PK_OPPONENT_UNAVAILABLE');
  await inLive('felipe', 'felipe', `/pk/${other.id}/respond`, { accept: false });
  expect((await stateOf('omar')).pk.status).toBe('declined');
  // Long enough for the declined invitation to disappear from Omar's state.
  await pass(211);
  expect((await stateOf('omar')).pk).toBeNull();
  const first = await invite('kenji', 'omar', 300, key);
  expect(first.pk).toMatchObject({ status: 'pending', durationSeconds: 300 });
  await inLive('kenji', 'kenji', `/pk/${first.pk.id}/cancel`);
  // The key has been used successfully, so no new invitation is sent. The answer shows the first
  // one as it is now, cancelled.
  expect((await invite('kenji', 'omar', 300, key)).pk).toMatchObject({ id: first.pk.id, status: 'cancelled' });
});

test('a host can’t invite another if one of them has banned or blocked the other', async () => {
  const idOf = (name: string) => server.service.people.findByEmail(`${name}@orvik.test`)!.id;
  // Returns a function that takes only the switch, like `block` below, so the loop can treat all
  // three alike.
  const ban = (host: string, target: string) => (banned: boolean) => {
    const deed = { action: banned ? 'ban' : 'unban', targetId: idOf(target), reason: 'Não quero mais' };
    return inLive(host, host, '/moderation', { ...deed, idempotencyKey: randomUUID() });
  };
  const block = (blocked: boolean) => ask('omar', 'POST', `/chat/blocks/${idOf('felipe')}`, { blocked });
  for (const separate of [ban('omar', 'felipe'), ban('felipe', 'omar'), block]) {
    await separate(true);
    expect(await invite('felipe', 'omar')).toBe('PK_OPPONENT_UNAVAILABLE');
    // Each ban or block is lifted before the next, so every refusal has a single cause. The
    // invitation after the loop shows that none of them lingers.
    await separate(false);
  }
  expect((await invite('felipe', 'omar')).pk.status).toBe('pending');
});

test('two hosts who invite each other at the same time start a battle, unless they chose different lengths', async () => {
  await invite('felipe', 'omar', 300);
  // 180 seconds against the 300 offered isn't an agreement, so it is refused as a second
  // invitation.
  expect(await invite('omar', 'felipe', 180)).toBe('PK_UNDER_WAY');
  // With equal lengths, the opposite invitation counts as acceptance, and nobody has to respond.
  expect((await invite('omar', 'felipe', 300)).pk.status).toBe('active');
});

// The actions are functions because the ids they use are only known once `begin` has run for the
// test.
test.each([
  ['ends the live', () => inLive('felipe', 'felipe', '/end')],
  [
    'disappears',
    async () => {
      // With a wrong peer id, the heartbeats sent by `pass` no longer count for Felipe, while
      // Omar's and Kenji's do.
      peers.felipe = 'gone';
      await pass(90);
    },
  ],
  [
    'removes the other host',
    () => {
      const targetId = server.service.people.findByEmail('omar@orvik.test')!.id;
      const deed = { action: 'ban', targetId, reason: 'Não quero mais', idempotencyKey: randomUUID() };
      return inLive('felipe', 'felipe', '/moderation', deed);
    },
  ],
  [
    'blocks the other host',
    async () => {
      await ask('felipe', 'POST', `/chat/blocks/${users.omar!.id}`, { blocked: true });
      // The result is only read after the clock has moved on, a step that the ban above does
      // without.
      await pass(1);
    },
  ],
])('a host who %s during a round loses it, whatever the score', async (_, go) => {
  await fight();
  // Felipe leads 19 to 0 when he goes, so a decision by score would make him the winner.
  await give('luna', 'felipe', 'felipe');
  await go();
  expect(await stateOf('omar')).toMatchObject({ pk: { status: 'finished', winnerRoomId: lives.omar }, duo: null });
  // Omar is free for a new battle at once, even though his result is still shown.
  expect((await invite('omar', 'kenji')).pk.status).toBe('pending');
});

test('only viewers of one of the two lives receive the other one, while the lives are together', async () => {
  const sample = sampleLiveId('kitchen');
  // Sofia hosts a sample live. Entered under her name, it works with the same helpers as the
  // others.
  lives.sofia = sample;
  users.sofia = await server.signIn('sofia');
  const { pk } = await invite('felipe', 'sofia');
  const { duo } = await inLive('sofia', 'sofia', `/pk/${pk.id}/respond`, { accept: true });
  const base = `/duo/${duo.id}/media`;
  // Camila is in no live, and Ana is in one that doesn't belong to this duo, so they fail for
  // different reasons.
  expect(await inLive('camila', 'felipe', `${base}/join`)).toBe('LIVE_PEER_REQUIRED');
  expect(await inLive('ana', 'omar', `${base}/join`)).toBe('PK_MEDIA_ENDED');
  const { peerId, media } = await inLive('luna', 'felipe', `${base}/join`);
  expect(media).toEqual({ provider: 'orvik' });
  // The peer id belongs to Luna, so even the host of her live can't use it.
  expect(await inLive('felipe', 'felipe', `${base}/heartbeat`, { peerId })).toBe('PK_MEDIA_ENDED');

  // A second connection can use the same id.
  for (const _ of [1, 2]) {
    const peer = new RTCPeerConnection({ iceServers: [] });
    const received = new Set<string>();
    for (const kind of ['audio', 'video'] as const) peer.addTransceiver(kind, { direction: 'recvonly' });
    // A kind counts once its first packet arrives. A negotiated track without media wouldn't be
    // enough.
    peer.onTrack.subscribe((track) => track.onReceiveRtp.subscribe(() => received.add(track.kind)));
    const description = await offerOf(peer);
    const answer = await inLive('luna', 'felipe', `${base}/offer`, { peerId, description });
    await peer.setRemoteDescription(answer.description);
    await vi.waitFor(() => expect([...received].sort()).toEqual(['audio', 'video']), 8000);
    await peer.close();
  }
  // Calls the route directly, because `ask` would hide the status that matters here.
  const beat = () => users.luna!.post(`/lives/${lives.felipe}${base}/heartbeat`, { peerId });
  expect((await beat()).status).toBe(200);
  await inLive('felipe', 'felipe', '/end');
  // The end of either live ends the shared media, and the viewer's next heartbeat learns it from
  // status 410.
  expect((await beat()).status).toBe(410);
});

test('a round continues after a restart with its score, and ends on time', async () => {
  // The server started before each test doesn't save its state, so it is replaced by one that
  // does.
  await server.close();
  await begin({ savesState: true });
  const { duo } = await fight();
  await give('luna', 'felipe', 'omar');
  await server.restart();
  expect(await stateOf('felipe')).toMatchObject({
    pk: { status: 'active', opponentScore: '19' },
    duo: { id: duo.id },
  });
  await pass(181);
  // Luna's rose from before the restart decides the round: 19 to 0 for Omar.
  expect((await stateOf('felipe')).pk).toMatchObject({ status: 'finished', winnerRoomId: lives.omar });
});
