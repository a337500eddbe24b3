/*
 * Tests audio rooms through the HTTP interface and with real WebRTC peers, on a new server and
 * room for each test. `begin` fills the shared variables in a fixed order: the server, the users
 * and their ids, then the live and one visit per person. The helpers read these variables when
 * they are called, so after `open` or `enter` they act on the new live or visit. Seat deadlines
 * pass by moving the server's clock, while the sound tests wait in real time for packets to
 * arrive.
 */
import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MediaStreamTrack, RTCPeerConnection } from 'werift';
import { startTestServer, type TestServer, type TestUser } from '../../testing/test_client.ts';
import { offerOf, speak } from '../../testing/test_peer.ts';

/** Felipe hosts the audio room, and the others are listeners. */
const guests = ['luna', 'ana', 'kenji', 'camila', 'rafael'];
let server: TestServer;
let users: Record<string, TestUser>;
let ids: Record<string, string>;
let peers: Record<string, string>;
let live: string;

async function signIn() {
  [users, ids] = [{}, {}];
  for (const name of ['felipe', ...guests]) {
    users[name] = await server.signIn(name);
    ids[name] = users[name].id;
  }
}

async function begin({ savesState = false } = {}) {
  server = await startTestServer({ savesState });
  await signIn();
  await open();
}

/**
 * Can run again within a test once the host has ended the first live. `peers` is emptied before
 * anybody enters, because the old visits belong to the old live and `enter` would try to leave
 * them in the new one.
 */
async function open() {
  const started = await ask('felipe', 'POST', '/lives/audio', { title: 'Conversa boa', idempotencyKey: randomUUID() });
  live = started.live.id;
  peers = {};
  for (const name of ['felipe', ...guests]) await enter(name);
}
/**
 * What a test has opened and must close. The list runs backwards, so a voice stops before its peer
 * connection closes, and the server closes last. `splice(0)` also empties it for the next test.
 */
const endings: (() => unknown)[] = [];
beforeEach(() => begin());
afterEach(async () => {
  for (const end of endings.splice(0).reverse()) await end();
  await server.close();
});

/** Returns the response body, or the code of the error. */
async function ask(who: string, method: string, path: string, body?: object) {
  // A refusal doesn't throw but comes back as a string such as LIVE_HOST_REQUIRED, which tests
  // compare with `toBe`. Taking fields out of that string gives undefined, so an unexpected
  // refusal only shows in a later line.
  const answer = await users[who]!.request(method, path, body);
  return answer.status === 200 ? answer.body : answer.body.error.code;
}
const act = (who: string, path: string, body: object = {}) => ask(who, 'POST', `/lives/${live}${path}`, body);
/**
 * An error code has no `audio` field and is therefore returned as it is. Reading the state also
 * counts as a heartbeat, so looking at a user's state keeps that user present.
 */
const stateOf = async (who: string) => {
  const answer = await ask(who, 'GET', `/lives/${live}/audio`);
  return answer.audio ?? answer;
};
/** Rejoins like a browser, which ends its earlier visit. */
async function enter(who: string) {
  // If the test has already ended this visit, it is left a second time. Whatever the server
  // answers to that is ignored.
  if (peers[who]) await act(who, '/leave', { peerId: peers[who] });
  const answer = await act(who, '/join');
  peers[who] = answer.peerId;
  return answer.media;
}
/**
 * Every call has a new key, so a second wish is a request of its own and not a retry of the first.
 */
const wish = (who: string) => act(who, '/audio/requests', { idempotencyKey: randomUUID() });
const decide = (id: string, decision: string, who = 'felipe') => act(who, `/audio/requests/${id}/review`, { decision });
const remove = (who: string, by = 'felipe') => act(by, `/audio/seats/${ids[who]}/remove`);

/** Gives a user a seat. Their browser rejoins for it. */
async function seat(who: string) {
  const { request } = await wish(who);
  // Stops the test here if the host couldn't accept, for example because all seats are taken.
  expect(await decide(request.id, 'accept')).toEqual({});
  // A visit receives its seat number when it starts. The visit from before the decision has none,
  // and so could not be heard.
  return enter(who);
}

/** Moves the clock forward while these users keep sending heartbeats. */
async function pass(seconds: number, there = ['felipe', ...guests]) {
  // Steps of at most five seconds keep the users in `there` below the ten seconds after which a
  // host counts as away. 31 seconds become six steps of five and one of one. Anybody not in
  // `there` falls silent for the whole time.
  for (let left = seconds; left > 0; left -= 5) {
    await server.dev('POST', '/clock', { milliseconds: Math.min(5, left) * 1000 });
    for (const who of there) await stateOf(who);
  }
}

test('a listener asks for a seat, the host decides, and everybody sees who has which seat', async () => {
  const { request } = await wish('luna');
  // The server returns the pending request although the key is different, so a user has one open
  // request at a time.
  expect((await wish('luna')).request.id).toBe(request.id);
  expect((await stateOf('felipe')).requests).toMatchObject([
    { id: request.id, status: 'pending', user: { id: ids.luna } },
  ]);
  // Requests are listed for the host, not for other listeners.
  expect(await stateOf('ana')).toMatchObject({ requests: [], myRequest: null, mySeat: null });
  expect(await decide(request.id, 'accept', 'ana')).toBe('LIVE_HOST_REQUIRED');
  expect(await decide(request.id, 'maybe')).toBe('INVALID_FIELD');

  await decide(request.id, 'accept');
  // Accepting twice succeeds and changes nothing, so a repeated click by the host does no harm.
  expect(await decide(request.id, 'accept')).toEqual({});
  expect(await stateOf('luna')).toMatchObject({ mySeat: 1, myRequest: { status: 'accepted' } });
  const media = await enter('luna');
  expect(media).toMatchObject({ role: 'publisher', audio: { seatIndex: 1, mySeatRequestId: request.id } });
  // The same visit gets new credentials with the same role and seat. The expiry is overwritten on
  // both sides because only that may differ.
  const renewed = (await act('luna', '/media/token', { peerId: peers.luna })).media;
  expect({ ...renewed, expiresAt: '' }).toEqual({ ...media, expiresAt: '' });

  expect(await act('luna', '/audio/microphone', { enabled: false })).toEqual({});
  expect(await act('ana', '/audio/microphone', { enabled: true })).toBe('AUDIO_SEAT_REQUIRED');
  const { seats, speakers, mySeat } = await stateOf('felipe');
  expect(mySeat).toBe((await enter('felipe')).audio.seatIndex);
  expect(seats).toMatchObject([
    { index: 0, user: { id: ids.felipe }, isHost: true, microphoneEnabled: true },
    { index: 1, user: { id: ids.luna }, isHost: false, microphoneEnabled: false },
  ]);
  expect(speakers).toEqual([
    { slot: 0, userId: ids.felipe, identity: ids.felipe },
    { slot: 1, userId: ids.luna, identity: ids.luna },
  ]);
  // The microphone setting belongs to the seat and not to the visit, so it is still off after
  // rejoining.
  expect((await enter('luna')).audio.microphoneEnabled).toBe(false);
});

test('users whom the host has blocked can watch, but neither write nor speak', async () => {
  await seat('luna');
  await wish('ana');
  for (const who of ['luna', 'ana']) await ask('felipe', 'POST', `/chat/blocks/${ids[who]}`, { blocked: true });
  // Blocking doesn't free the seat itself. The sweep that runs every second finds the blocked
  // users, so the clock has to move by one tick.
  await pass(1);
  // `toMatchObject` also compares the length of arrays, so this proves that only the host's seat
  // is left and that Ana's request is gone.
  expect(await stateOf('felipe')).toMatchObject({ seats: [{ user: { id: ids.felipe } }], requests: [] });
  // The same line and key are sent again after the unblocking. The refused attempt must not have
  // used up the key.
  const line = { text: 'Oi!', idempotencyKey: randomUUID() };
  expect([await act('luna', '/chat', line), await wish('luna')]).toEqual(Array(2).fill('LIVE_INTERACTION_BLOCKED'));
  expect(await enter('luna')).toMatchObject({ role: 'viewer' });
  await ask('felipe', 'POST', `/chat/blocks/${ids.luna}`, { blocked: false });
  expect(await act('luna', '/chat', line)).toMatchObject({ message: { text: 'Oi!' } });
});

test('there are four seats, and a user who loses one can’t ask again at once', async () => {
  // With the host on seat 0, these three take seats 1, 2 and 3, so Camila's request finds none. It
  // stays pending and is accepted further down under the same id.
  for (const who of ['luna', 'ana', 'kenji']) await seat(who);
  const { request } = await wish('camila');
  expect(await decide(request.id, 'accept')).toBe('AUDIO_SEATS_FULL');

  expect(await remove('ana', 'luna')).toBe('LIVE_HOST_REQUIRED');
  expect(await remove('felipe')).toBe('AUDIO_HOST_SEAT');
  await remove('ana');
  expect(await stateOf('ana')).toMatchObject({ mySeat: null, myRequest: { status: 'removed' } });
  expect(await wish('ana')).toBe('AUDIO_REQUEST_TOO_SOON');
  await decide(request.id, 'accept');
  // Ana's seat 2 is the only free one.
  expect((await stateOf('camila')).mySeat).toBe(2);

  const { myRequest } = await stateOf('luna');
  // Kenji sends the id of Luna's request. That must not take her seat away.
  await act('kenji', '/audio/seat/leave', { requestId: myRequest.id });
  expect((await stateOf('luna')).mySeat).toBe(1);
  // Luna gives up the seat after her visit has ended, which must work without a visit. Her next
  // visit is then a viewer's.
  await act('luna', '/leave', { peerId: peers.luna });
  await act('luna', '/audio/seat/leave', { requestId: myRequest.id });
  expect((await enter('luna')).role).toBe('viewer');
  // Only a removal by the host makes a user wait. Luna left by herself and may ask again at once,
  // while Ana can do so after the 31 seconds below.
  expect((await wish('luna')).request.status).toBe('pending');
  await pass(31);
  expect((await wish('ana')).request.status).toBe('pending');
});

test('a seat becomes free when its guest has left, is silent or was removed', async () => {
  for (const who of ['luna', 'ana', 'kenji']) await seat(who);
  const { request } = await wish('rafael');
  const seated = async () => (await stateOf('felipe')).speakers.map(({ userId }: { userId: string }) => userId);

  await act('luna', '/leave', { peerId: peers.luna });
  // Five seconds are within the time for which a seat is kept, so Luna finds hers again. The 15
  // seconds after her second leave exceed it.
  await pass(5, ['felipe', 'ana', 'kenji', 'rafael']);
  expect((await enter('luna')).audio.seatIndex, 'a browser that comes back').toBe(1);
  await act('luna', '/leave', { peerId: peers.luna });
  await act('rafael', '/leave', { peerId: peers.rafael });
  await pass(15, ['felipe', 'ana', 'kenji']);
  expect(await seated()).toEqual([ids.felipe, ids.ana, ids.kenji]);
  // Rafael's pending request has lapsed in the same way as Luna's seat, because the sweep covers
  // all open requests.
  expect(await decide(request.id, 'accept')).toBe('AUDIO_REQUEST_GONE');
  expect(await stateOf('luna')).toBe('LIVE_MEMBERSHIP_REQUIRED');
  expect(await wish('luna')).toBe('LIVE_MEMBERSHIP_REQUIRED');

  // Ana never leaves, but she no longer sends heartbeats. Within this minute her visit ends, and
  // then the time for keeping her seat.
  await pass(60, ['felipe', 'kenji']);
  expect(await seated()).toEqual([ids.felipe, ids.kenji]);
  const ban = { action: 'ban', targetId: ids.kenji, reason: 'Falou palavrões', idempotencyKey: randomUUID() };
  // A ban frees the seat immediately, so the clock doesn't move before the check.
  await act('felipe', '/moderation', ban);
  expect(await seated()).toEqual([ids.felipe]);
});

test('listeners see that the host is away, whether silent or gone, and that they have returned', async () => {
  // Comparing with true also accepts a state in which the field is absent.
  const isAway = async () => (await stateOf('ana')).seats[0].away === true;
  expect(await isAway()).toBe(false);
  // 15 seconds without a heartbeat exceed the host's limit of ten. After leaving, the host is away
  // at once, without any waiting.
  await pass(15, ['ana']);
  expect(await isAway()).toBe(true);
  await stateOf('felipe');
  expect(await isAway()).toBe(false);
  await act('felipe', '/leave', { peerId: peers.felipe });
  expect(await isAway()).toBe(true);
  await enter('felipe');
  expect(await isAway()).toBe(false);
});

test('seats and requests survive a restart', async () => {
  // The server from `beforeEach` is replaced by one that saves its state. `afterEach` then closes
  // the new one.
  await server.close();
  await begin({ savesState: true });
  await seat('luna');
  await wish('ana');
  const before = await stateOf('felipe');
  await server.restart();
  expect(await stateOf('felipe')).toEqual(before);
  // The visit from before the restart is still valid, together with its seat.
  expect((await act('luna', '/media/token', { peerId: peers.luna })).media.audio.seatIndex).toBe(1);
});

/**
 * Connects a browser to the room. If it has a seat, it sends packets with a mark. It records which marks it receives
 * from which seat.
 */
async function connect(who: string, mark?: number) {
  const peer = new RTCPeerConnection({ iceServers: [] });
  endings.push(() => peer.close());
  const voice = new MediaStreamTrack({ kind: 'audio' });
  if (mark !== undefined) peer.addTransceiver(voice, { direction: 'sendonly' });
  // A speaker offers one sending and three receiving sections, a listener four receiving ones.
  // Both make four, because nobody receives their own seat.
  for (let seat = mark === undefined ? 0 : 1; seat < 4; seat++) peer.addTransceiver('audio', { direction: 'recvonly' });
  const { description } = await act(who, '/media', { peerId: peers[who], description: await offerOf(peer) });
  // The answer names the seats in the order of its sections. A label counts only where a space
  // follows, which leaves out its other occurrences.
  const seats: string[] = description.sdp.match(/audio-seat-\d(?= )/g);
  const heard: Record<string, Set<number>> = Object.fromEntries(seats.map((label) => [label, new Set()]));
  const waiting = Object.values(heard);
  // Subscribed before the answer is applied, so that no track is missed. Tracks come in the order
  // of the labels, so each one takes the next set from `waiting`. These are the same sets as in
  // `heard`.
  peer.onTrack.subscribe((track) => {
    const marks = waiting.shift()!;
    track.onReceiveRtp.subscribe(({ payload }) => marks.add(payload[0]!));
  });
  await peer.setRemoteDescription(description);
  // Read anew for every buffer, so `fallSilent` can shrink the packets while sending goes on. The
  // server treats the three-byte ones as silence.
  let size = 8;
  if (mark !== undefined) endings.push(speak(voice, () => Buffer.alloc(size, mark)));
  await vi.waitFor(() => expect(peer.connectionState).toBe('connected'), 8000);
  const fallSilent = () => {
    size = 3;
  };
  return {
    heard,
    fallSilent,
    directions: [...description.sdp.matchAll(/a=(sendonly|recvonly|inactive)/g)].map(([, way]) => way),
  };
}

/** The marks that currently arrive from a seat, without packets that were already in flight. */
async function heardNow(marks: Set<number>): Promise<number[]> {
  // The first wait lets late packets arrive before the set is emptied, and the second one
  // collects. This empties the caller's own set in `heard`, so earlier marks are gone for later
  // checks too.
  await new Promise((later) => setTimeout(later, 100));
  marks.clear();
  await new Promise((later) => setTimeout(later, 300));
  return [...marks];
}

test('listeners hear a new guest without reconnecting, and nobody hears a guest who has lost the seat', async () => {
  const listener = await connect('ana');
  expect(Object.keys(listener.heard)).toEqual(['audio-seat-0', 'audio-seat-1', 'audio-seat-2', 'audio-seat-3']);
  expect(listener.directions).toEqual(['sendonly', 'sendonly', 'sendonly', 'sendonly']);
  const host = await connect('felipe', 10);
  expect(Object.keys(host.heard)).toEqual(['audio-seat-1', 'audio-seat-2', 'audio-seat-3']);
  // The listener has been connected since before this seat was taken. It already receives all four
  // seats, so Luna's sound needs no new negotiation.
  await seat('luna');
  const luna = await connect('luna', 11);
  expect(Object.keys(luna.heard)).toEqual(['audio-seat-0', 'audio-seat-2', 'audio-seat-3']);
  await vi.waitFor(() => {
    expect([listener.heard['audio-seat-0'], listener.heard['audio-seat-1']]).toEqual([new Set([10]), new Set([11])]);
    expect([host.heard['audio-seat-1'], luna.heard['audio-seat-0']]).toEqual([new Set([11]), new Set([10])]);
  }, 8000);

  // A new connection for the same visit, as after a network change. Its sound takes over the seat.
  await connect('luna', 12);
  await vi.waitFor(() => expect(listener.heard['audio-seat-1']).toContain(12), 8000);
  await remove('luna');
  expect(await heardNow(listener.heard['audio-seat-1']!)).toEqual([]);
  // This visit still carries its old seat number, but the user no longer holds the seat, so mark
  // 13 must not get through.
  await connect('luna', 13);
  expect(await heardNow(listener.heard['audio-seat-1']!)).toEqual([]);
  expect([...listener.heard['audio-seat-0']!]).toEqual([10]);
  await seat('kenji');
  await connect('kenji', 14);
  // The set was emptied by `heardNow`, so exactly 14 means that nothing from Luna arrives on the
  // seat Kenji has taken over.
  await vi.waitFor(() => expect([...listener.heard['audio-seat-1']!]).toEqual([14]), 8000);
}, 40_000);

test('with two windows on one seat, the one that speaks is heard, and neither while the microphone is off', async () => {
  const listener = await connect('ana');
  await seat('luna');
  await connect('luna', 11);
  // Joins directly, because `enter` would end the first window's visit. From here on `peers.luna`
  // is the second window.
  peers.luna = (await act('luna', '/join')).peerId;
  const second = await connect('luna', 12);
  const marks = listener.heard['audio-seat-1']!;
  await vi.waitFor(async () => expect(await heardNow(marks)).toEqual([12]), 8000);
  second.fallSilent();
  await vi.waitFor(async () => expect(await heardNow(marks)).toEqual([11]), 8000);
  // Switches off the seat and thereby both windows. After the second one has left, switching it on
  // again brings back the first window's mark 11.
  await act('luna', '/audio/microphone', { enabled: false });
  expect(await heardNow(marks)).toEqual([]);
  await act('luna', '/leave', { peerId: peers.luna });
  expect(await heardNow(marks)).toEqual([]);
  await act('luna', '/audio/microphone', { enabled: true });
  await vi.waitFor(async () => expect(await heardNow(marks)).toEqual([11]), 8000);
  await remove('luna');
  expect(await heardNow(marks)).toEqual([]);
}, 40_000);

test('gifts earn the host coins, or half of the diamonds in rooms with that reward', async () => {
  const give = async (giftId = 'rose') => {
    // Tops up before each gift, so that the sender can pay for it.
    await server.dev('POST', '/diamonds', { person: 'luna@orvik.test', amount: 100 });
    const gift = { giftId, giftRevision: 1, quantity: 1, source: 'wallet', idempotencyKey: randomUUID() };
    return (await act('luna', '/gifts', gift)).live;
  };
  const diamonds = () => server.service.wallets.diamonds.balance(ids.felipe!);
  const before = diamonds();
  expect(await give()).toMatchObject({ rewardMode: 'coins', earnedDiamonds: '0', earnedCoins: '9.5' });
  // The reward is fixed when a room starts. The new mode therefore needs a new live, and `open`
  // points the helpers to it.
  await act('felipe', '/end');
  await server.dev('POST', '/audio-rooms', { rewardMode: 'diamonds' });
  await open();
  expect(await give()).toMatchObject({ rewardMode: 'diamonds', earnedDiamonds: '9', earnedCoins: '0' });
  // Rounded down. Otherwise two users could send one diamond back and forth forever.
  expect(await give('clover')).toMatchObject({ earnedDiamonds: '9' });
  // The first room paid coins and the clover added nothing, so the wallet has grown by the nine
  // diamonds of one rose.
  expect(diamonds() - before).toBe(9n);
});

test('players load the catalog’s music in ranges, without signing in', async () => {
  const { tracks } = await ask('felipe', 'GET', `/lives/${live}/audio/music`);
  expect(tracks.length).toBeGreaterThan(2);
  for (const { id, title, durationSeconds, revision, url } of tracks) {
    expect(id).toMatch(/^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/);
    expect([title.length > 0, durationSeconds > 30, revision > 0]).toEqual([true, true, true]);
    expect(url).toBe(`/api/v1/lives/audio/music/${id}/content?v=${revision}`);
  }
  // Plain `fetch` sends no session. Both ends of a range are included, so 100-199 is 100 bytes.
  const part = await fetch(server.address + tracks[0].url, { headers: { Range: 'bytes=100-199' } });
  expect(part.status).toBe(206);
  expect(part.headers.get('access-control-allow-origin')).toBe('*');
  expect(part.headers.get('content-type')).toBe('audio/mpeg');
  expect((await part.arrayBuffer()).byteLength).toBe(100);
  // Revisions start at 1, so 0 never matches a piece.
  expect((await fetch(server.address + tracks[0].url.replace(/\d+$/, '0'))).status).toBe(404);
});
