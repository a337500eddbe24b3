/*
 * Tests the life of a live over HTTP and sockets: starting, joining, chatting, falling silent and
 * ending. All tests share one server and two signed-in users, so `afterEach` ends the host's lives
 * and resets the settings that tests switch on. Waiting is simulated by moving the server's clock
 * through a development route, which lets `sweep` find silent visits and expired lives. Only the
 * media and socket tests also wait in real time.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { MediaStreamTrack, RTCPeerConnection } from 'werift';
import { maxLiveChatLength } from '../../contract/text_lengths.ts';
import { sampleLiveId } from '../people/sample_people.ts';
import { openSocket, startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';
import { offerOf, speak } from '../testing/test_peer.ts';
import { Lives } from './lives.ts';

let server: TestServer;
let host: TestUser;
let viewer: TestUser;

beforeAll(async () => {
  server = await startTestServer();
  host = await server.signIn('felipe');
  viewer = await server.signIn('camila');
  await server.dev('POST', '/audience', { enabled: false });
});
afterEach(async () => {
  const lives = server.service.get(Lives);
  // Without this, the next `startLive` could be refused, because `create` throws while the host's
  // last heartbeat is less than 25 seconds old. Lives of other hosts, such as the sample ones,
  // continue.
  for (const live of lives.unfinished()) if (live.host.id === host.id) lives.end(live);
  for (const setting of ['/demo', '/presence']) await server.dev('POST', setting, { enabled: false });
});
afterAll(() => server.close());

async function startLive() {
  const { body } = await host.post('/lives', { title: 'Teste ao vivo', category: 'Conversa' });
  const path = `/lives/${body.live.id}`;
  // The host's join is what turns the live from `preparing` to `live`. Until then, viewers are
  // refused.
  const joined = await host.post(`${path}/join`);
  return { id: body.live.id as string, path, hostPeer: joined.body.peerId as string };
}

const join = async (path: string) => (await viewer.post(`${path}/join`)).body;
const statusOf = async (path: string) => (await viewer.get(path)).live.status;

test('a live is listed once its host has joined, and only the host can end it', async () => {
  const { body } = await host.post('/lives', { title: 'Ainda não', category: 'Música' });
  const path = `/lives/${body.live.id}`;
  const listed = async () => {
    const list = await server.guest.get('/lives?limit=50');
    return list.lives.some(({ id }: { id: string }) => id === body.live.id);
  };
  expect(await listed()).toBe(false);
  // Has the fields that the different routes expect, so that a missing one can't be the reason for
  // a refusal.
  const early = { text: 'Oi', count: 1, idempotencyKey: randomUUID() };
  for (const part of ['join', 'chat', 'likes', 'socket-ticket']) {
    expect((await viewer.post(`${path}/${part}`, early)).body.error?.code).toBe('LIVE_NOT_STARTED');
  }
  expect((await host.post(`${path}/join`)).body.role).toBe('publisher');
  expect(await listed()).toBe(true);

  const { role, live } = await join(path);
  expect([role, live.viewerCount]).toEqual(['viewer', 1]);
  expect((await viewer.post(`${path}/end`)).status).toBe(403);
  // Ending is repeatable: `end` returns at once for an ended room, so the second request gets the
  // same summary. The host isn't counted among the viewers.
  for (const _ of [1, 2]) {
    const ended = await host.post(`${path}/end`);
    expect(ended.body).toMatchObject({ live: { status: 'ended' }, summary: { uniqueViewers: 1, peakViewers: 1 } });
  }
  expect(await listed()).toBe(false);
  expect((await viewer.post(`${path}/join`)).body.error.code).toBe('LIVE_ENDED');
});

test('a chat message or batch of likes that is sent twice counts once', async () => {
  const { path } = await startLive();
  // These positions limit the events requested below to what happened after the join.
  const { chatAfter, likeAfter } = await join(path);
  // Blanks around the text, the line break and the invisible direction mark must all disappear,
  // which leaves `Oi, gente`.
  const line = { text: '  Oi,\n \u202egente ', idempotencyKey: randomUUID() };
  const likes = { count: 7, idempotencyKey: randomUUID() };
  // Sent at the same time, so the second request can arrive before the first is answered. Both
  // must still get the same message.
  const responses = await Promise.all([line, line].map((body) => viewer.post(`${path}/chat`, body)));
  expect(responses[0]!.body.message).toEqual(responses[1]!.body.message);
  for (const replayed of [false, true]) {
    expect((await viewer.post(`${path}/likes`, likes)).body.replayed).toBe(replayed);
  }
  const { messages, likeEffects } = await viewer.get(`${path}/events?after=${chatAfter}&likeAfter=${likeAfter}`);
  // The viewer is an SVIP member, so their entrance is a message too.
  const said = messages.filter(({ type }: { type: string }) => type === 'chat');
  expect(said).toMatchObject([{ text: 'Oi, gente' }]);
  expect(likeEffects).toHaveLength(1);

  // The thumb with a skin tone is one character of four code units, so the first text exceeds the
  // limit by a single character and is refused by the count of graphemes, not by the coarser
  // length test. The second consists of invisible characters only and counts as empty.
  const refused = [
    ['👍🏽'.repeat(maxLiveChatLength + 1), 'LIVE_CHAT_TOO_LONG'],
    ['\u200b\u2060', 'INVALID_FIELD'],
  ];
  for (const [text, code] of refused) {
    const answer = await viewer.post(`${path}/chat`, { text, idempotencyKey: randomUUID() });
    expect(answer.body.error.code).toBe(code);
  }
});

test('chat messages of everybody in a live can be animated, including the simulated audience', async () => {
  const path = `/lives/${sampleLiveId('kitchen')}`;
  await join(path);
  const { chatPresence, participants } = await viewer.get(`${path}/events`);
  const present = chatPresence.map(({ userId }: { userId: string }) => userId);
  expect(present).toEqual(expect.arrayContaining(participants.map(({ id }: { id: string }) => id)));
  // Shows that the comparison above wasn't met by the viewer alone.
  expect(present.length).toBeGreaterThan(1);
});

test('repeated joins of one user count as a few visits at most', async () => {
  const { id, path } = await startLive();
  const visits = [];
  for (let count = 0; count < 12; count += 1) visits.push((await join(path)).peerId);
  const { peers } = server.service.get(Lives).get(id);
  // A user keeps ten visits per live. The eleventh and twelfth joins each drop the oldest one, so
  // the first two of the twelve are gone.
  expect(visits.filter((peerId) => peers.has(peerId))).toEqual(visits.slice(2));
});

test('a user who sends too many chat messages has to wait, and can then continue', async () => {
  const { path } = await startLive();
  // A user of her own, because messages are counted per person across lives, and those of other
  // tests would use up part of the limit.
  const luna = await server.signIn('luna');
  // Each message needs a new key. With a repeated one, `runOnce` would return the earlier answer
  // and the limiter wouldn't count it.
  const say = () => luna.post(`${path}/chat`, { text: 'Oi', idempotencyKey: randomUUID() });
  for (let line = 0; line < 8; line += 1) expect((await say()).status).toBe(200);
  expect((await say()).body.error.code).toBe('LIVE_CHAT_TOO_FAST');
  await server.dev('POST', '/clock', { milliseconds: 10_000 });
  expect((await say()).status).toBe(200);
});

test('the room’s socket opens once per ticket and sends updates', async () => {
  const { id, path } = await startLive();
  await join(path);
  const address = await viewer.socketAddress(path);
  const { socket, received } = await openSocket(address);
  // The address contains the ticket, which the first socket has already used.
  expect(await (await openSocket(address)).closed).toBe(4401);

  await host.post(`${path}/chat`, { text: 'Olá', idempotencyKey: randomUUID() });
  await vi.waitFor(() => expect(received.map(({ type }) => type)).toContain('messages'));
  await host.post(`/lives/${id}/end`);
  // The message about the end stays the last one, because `announceFigures` skips rooms that have
  // ended.
  await vi.waitFor(() => expect(received.at(-1)).toMatchObject({ type: 'room', live: { status: 'ended' } }));
  socket.close();
});

test('signing out closes the session’s sockets and invalidates its unused tickets', async () => {
  const { path } = await startLive();
  // Two sessions of the same user, to show that signing out affects only the sockets and tickets
  // of its own session.
  const [leaving, staying] = [await server.signIn('kenji'), await server.signIn('kenji')];
  const [ending, other] = [await leaving.openSocket(path), await staying.openSocket(path)];
  // Requested before signing out, but opened only afterwards.
  const unused = await leaving.socketAddress(path);
  await leaving.post('/auth/logout');
  expect([await ending.closed, await (await openSocket(unused)).closed]).toEqual([4401, 4401]);
  expect(other.socket.readyState).toBe(other.socket.OPEN);
  other.socket.close();
});

test('a live continues without the host’s heartbeats while chat messages or media arrive, until the host signs out', async () => {
  const { path, hostPeer } = await startLive();
  const pass = () => server.dev('POST', '/clock', { milliseconds: 50_000 });
  // Each message counts as a heartbeat, so the host is never silent for more than 50 seconds,
  // although 100 pass in total.
  for (const text of ['Alguém me ouve?', 'Oi?']) {
    await host.post(`${path}/chat`, { text, idempotencyKey: randomUUID() });
    await pass();
  }
  expect(await statusOf(path)).toBe('live');

  const peer = new RTCPeerConnection({ iceServers: [] });
  const track = new MediaStreamTrack({ kind: 'audio' });
  peer.addTransceiver(track, { direction: 'sendonly' });
  const description = await offerOf(peer);
  // A second session of the host sends the media, so that signing out ends this one and leaves
  // `host` signed in for the following tests.
  const sender = await server.signIn('felipe');
  const { body } = await sender.post(`${path}/media`, { peerId: hostPeer, description });
  await peer.setRemoteDescription(body.description);
  const fallSilent = speak(track, () => Buffer.from([1]));
  try {
    await vi.waitFor(() => expect(peer.connectionState).toBe('connected'), 8000);
    // Real time, so that some audio reaches the server before its clock jumps.
    await new Promise((heard) => setTimeout(heard, 200));
    // 150 seconds without a heartbeat would end a silent live. Here `sweep` sees that the
    // publisher's media is still arriving and counts that as a heartbeat.
    for (let silence = 0; silence < 3; silence += 1) await pass();
    expect(await statusOf(path)).toBe('live');
    // The audio is still being sent at this point. Signing out removes the publisher's visit, so
    // it no longer keeps the live running, and the shortened wait for a host who has left is over
    // within 50 seconds.
    await sender.post('/auth/logout');
    await pass();
    expect(await statusOf(path)).toBe('ended');
  } finally {
    // Also runs when an expectation fails, so that the audio doesn't continue during the next
    // tests.
    fallSilent();
    await peer.close();
  }
});

test('a silent viewer is removed after a while; a host has longer to return', async () => {
  const { path, hostPeer } = await startLive();
  const { peerId } = await join(path);
  const beat = (peer: string, user: TestUser) => user.post(`${path}/heartbeat`, { peerId: peer });
  const pass = (seconds: number) => server.dev('POST', '/clock', { milliseconds: seconds * 1000 });

  await pass(50);
  expect((await beat(peerId, viewer)).body.error.code).toBe('LIVE_PEER_EXPIRED');
  // After the same 50 seconds, the host's visit still exists, and this heartbeat starts their time
  // anew.
  expect((await beat(hostPeer, host)).body.live).toMatchObject({ status: 'live', viewerCount: 0 });
  // The id belongs to an existing visit, but of another user, so it is refused like an expired
  // one.
  expect((await beat(hostPeer, viewer)).status).toBe(409);

  await pass(50);
  expect(await statusOf(path)).toBe('live');
  // Leaving on purpose shortens the wait for the host, but 20 seconds later they can still return.
  await host.post(`${path}/leave`, { peerId: hostPeer });
  await pass(20);
  expect((await host.post(`${path}/join`)).body.role).toBe('publisher');
  // The host's silence is counted from the join above: 60 seconds are tolerated, 90 are not.
  await pass(60);
  expect(await statusOf(path)).toBe('live');
  await pass(30);
  expect(await statusOf(path)).toBe('ended');
});

test('a live of the public demonstration announces its end, and ends then', async () => {
  await server.dev('POST', '/demo', { enabled: true });
  const { path, hostPeer } = await startLive();
  // The time limit is set when a live begins, so this one keeps it after the setting is switched
  // off.
  await server.dev('POST', '/demo', { enabled: false });
  const beat = async () => (await host.post(`${path}/heartbeat`, { peerId: hostPeer })).body.live;
  const { demo, startedAt } = await beat();
  expect(demo).toMatchObject({ kind: 'visitor_trial', maxLiveSeconds: 600 });
  expect(Date.parse(demo.endsAt) - Date.parse(startedAt)).toBe(600_000);
  // The heartbeat in each of the nine minutes makes sure that the live doesn't end because of a
  // silent host.
  for (let minute = 1; minute < 10; minute++) {
    await server.dev('POST', '/clock', { milliseconds: 60_000 });
    expect((await beat()).status).toBe('live');
  }
  // Brings the total to 605 seconds. The extra five are needed because `sweep` runs every five
  // seconds. A live that ends because of silence would have no `endReason`.
  await server.dev('POST', '/clock', { milliseconds: 65_000 });
  expect((await host.get(path)).live.endReason).toBe('demo_time_limit');
});

test('a host has one live at a time; an abandoned one is ended', async () => {
  const first = await startLive();
  const start = () => host.post('/lives', { title: 'Outra live', category: 'Conversa' });
  expect((await start()).body.error.code).toBe('LIVE_ALREADY_ACTIVE');
  await host.post(`${first.path}/leave`, { peerId: first.hostPeer });
  // The clock hasn't moved since the refusal. Leaving alone makes `create` treat the first live as
  // abandoned and end it.
  expect((await start()).status).toBe(200);
  expect(await statusOf(first.path)).toBe('ended');
});

test('hosts answer each presence challenge once, with a picture', async () => {
  const { path, hostPeer } = await startLive();
  await server.dev('POST', '/presence', { enabled: true });
  const { peerId } = await join(path);
  const ask = (peer: string, user = host) =>
    user.post(`${path}/presence/challenge`, { peerId: peer, captureSupported: true });
  // The viewer sends a valid visit of their own, so the refusal is about not being the host.
  expect((await ask(peerId, viewer)).status).toBe(403);
  const { nonce } = (await ask(hostPeer)).body;
  const image = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  const show = (picture: string) => host.post(`${path}/presence`, { peerId: hostPeer, nonce, image: picture });
  expect((await show(image)).body).toEqual({ safety: { presenceEnabled: true } });
  // Unlike a repeated chat message, a repeated picture isn't answered as before, because its nonce
  // is used up.
  expect((await show(image)).status).toBe(409);
});
