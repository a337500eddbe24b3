/*
 * Runs the app against a simulated LiveKit server and checks which rights its tickets carry and
 * when participants are removed. Each test starts a fresh app server whose environment points to
 * `media`, a local HTTP server that records incoming commands in `orders` and revocation times in
 * `validFrom`. The tests decode the tickets from join and renewal answers and compare them with
 * these records. Time is real here, since tickets and revocations work in whole seconds of the
 * system clock.
 */
import { randomUUID } from 'node:crypto';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import { TokenVerifier } from 'livekit-server-sdk';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startTestServer, type TestServer } from '../testing/test_client.ts';

/** Requests that the simulated LiveKit server has received. */
let orders: { order: string; room: string; identity: string }[];
/** By identity: tickets issued before this time are revoked. */
const validFrom = new Map<string, number>();
const media = createServer(async (request, response) => {
  const body = JSON.parse(String(Buffer.concat(await request.toArray())));
  // The last part of the request path is the name of the command, such as `RemoveParticipant`.
  orders.push({ order: request.url!.split('/').at(-1)!, room: body.room, identity: body.identity });
  // The timestamp is a 64-bit integer, which protobuf's JSON form writes as a string, hence the
  // conversion.
  validFrom.set(body.identity, Number(body.revokeTokenTs));
  response.setHeader('Content-Type', 'application/json').end('{}');
});
let server: TestServer;

beforeEach(async () => {
  orders = [];
  await new Promise<void>((listening) => media.listen(0, listening));
  // These variables must be set before the server starts, because `LiveKitServer.find` reads them
  // once, when `Lives` is constructed. Port 0 above lets the system choose a free port, which is
  // only known after listening.
  vi.stubEnv('LIVEKIT_URL', `ws://127.0.0.1:${(media.address() as AddressInfo).port}`);
  vi.stubEnv('LIVEKIT_API_KEY', 'key');
  vi.stubEnv('LIVEKIT_API_SECRET', 'a secret of thirty-two letters, or more');
  server = await startTestServer();
});
afterEach(async () => {
  await server.close();
  // Connections that are kept alive would otherwise delay the closing of the server, which listens
  // again for the next test.
  media.closeAllConnections();
  media.close();
  vi.unstubAllEnvs();
});

async function personOf(name: string) {
  const { id, post } = await server.signIn(name);
  // Returns only the body, also for refused requests, so a test can look for `error` in it.
  return { id, act: async (path: string, body?: object) => (await post(`/lives${path}`, body)).body };
}

const read = (token: string) => new TokenVerifier('key', process.env.LIVEKIT_API_SECRET!).verify(token);

async function rightsOf({ token }: { token: string }) {
  const { sub, video, exp, nbf } = await read(token);
  // Short-lived, so that a ticket isn't usable long after the user has lost their permission.
  expect(exp! - nbf!).toBeLessThanOrEqual(60);
  return { identity: sub, ...video };
}

test('a host can publish, a viewer can only watch, and each ticket is valid for one room', async () => {
  const [felipe, ana] = [await personOf('felipe'), await personOf('ana')];
  const { live } = await felipe.act('', { title: 'Boa noite', category: 'Conversa', idempotencyKey: randomUUID() });
  const host = await felipe.act(`/${live.id}/join`);
  expect(host.media).toMatchObject({ provider: 'livekit', role: 'publisher', captureSource: 'camera' });
  expect(await rightsOf(host.media)).toMatchObject({ identity: felipe.id, room: live.id, canPublish: true });

  const viewer = await ana.act(`/${live.id}/join`);
  expect(viewer.media).toMatchObject({ role: 'viewer', hostIdentity: felipe.id, url: process.env.LIVEKIT_URL });
  // Compares the whole grant rather than a part of it, so a permission that is added by mistake
  // fails the test.
  expect(await rightsOf(viewer.media)).toEqual({
    identity: viewer.media.identity,
    ...{ room: live.id, roomJoin: true, canSubscribe: true, canPublish: false, canPublishData: false, hidden: true },
  });
  const renewed = (await ana.act(`/${live.id}/media/token`, { peerId: viewer.peerId })).media;
  // A renewal for the same visit must keep everything except the token and its expiry, above all
  // the identity. Those two are blanked on both sides.
  expect({ ...renewed, token: '', expiresAt: '' }).toEqual({ ...viewer.media, token: '', expiresAt: '' });

  await ana.act(`/${live.id}/leave`, { peerId: viewer.peerId });
  // The app answers `leave` without waiting for its command to LiveKit, so the command may arrive
  // after the response.
  await vi.waitFor(() =>
    expect(orders).toEqual([{ order: 'RemoveParticipant', room: live.id, identity: viewer.media.identity }]),
  );
});

test('a user who loses their seat in an audio room can’t speak, with the old ticket or a new one', async () => {
  const [felipe, ana] = [await personOf('felipe'), await personOf('ana')];
  const { live } = await felipe.act('/audio', { title: 'Conversa boa', idempotencyKey: randomUUID() });
  await felipe.act(`/${live.id}/join`);
  const first = await ana.act(`/${live.id}/join`);
  expect(await rightsOf(first.media)).toMatchObject({ canPublish: false });
  const { request } = await ana.act(`/${live.id}/audio/requests`, { idempotencyKey: randomUUID() });
  await felipe.act(`/${live.id}/audio/requests/${request.id}/review`, { decision: 'accept' });
  // Joining again after the acceptance changes the identity: a listener is known by the id of the
  // visit, a speaker by their user id. That is why `first` and `seated` are removed separately
  // below.
  const { media: seated } = await ana.act(`/${live.id}/join`);
  expect(await rightsOf(seated)).toMatchObject({ canPublish: true, canPublishSources: ['microphone'] });
  expect(seated.audio.speakers).toContainEqual({ slot: 1, userId: ana.id, identity: seated.identity });

  // The late `leave` of an earlier visit must not remove a user who has already rejoined.
  const earlier = await ana.act(`/${live.id}/join`);
  const { peerId } = await ana.act(`/${live.id}/join`);
  // `earlier` shares its identity with the visit that came after it, so leaving it sends no
  // command. `first` has an identity of its own, so it is the only one removed.
  for (const visit of [earlier, first]) await ana.act(`/${live.id}/leave`, { peerId: visit.peerId });
  const removed = { order: 'RemoveParticipant', room: live.id };
  await vi.waitFor(() => expect(orders).toEqual([{ ...removed, identity: first.media.identity }]));

  await felipe.act(`/${live.id}/audio/seats/${ana.id}/remove`);
  await vi.waitFor(() => expect(orders).toContainEqual({ ...removed, identity: seated.identity }));
  const renewed = (await ana.act(`/${live.id}/media/token`, { peerId })).media;
  // The role follows the visit, while `canPublish` is asked for again right before the ticket is
  // issued. Only the latter decides whether the user can speak.
  expect(renewed.role).toBe('publisher');
  expect(await rightsOf(renewed)).toMatchObject({ canPublish: false });
  // The removal revokes earlier tickets, but not the next one.
  const [before, after] = await Promise.all([read(seated.token), read(renewed.token)]);
  // A removal at second 12.3 revokes tickets from before second 13. The old ticket starts at 12 or
  // earlier; the new one waits until about 13.005 and so starts at 13 or later.
  expect(before.nbf).toBeLessThan(validFrom.get(seated.identity)!);
  expect(after.nbf).toBeGreaterThanOrEqual(validFrom.get(seated.identity)!);
});

test('a guest who is banned while waiting for a ticket gets none', async () => {
  const [felipe, ana] = [await personOf('felipe'), await personOf('ana')];
  const { live } = await felipe.act('/audio', { title: 'Conversa boa', idempotencyKey: randomUUID() });
  await felipe.act(`/${live.id}/join`);
  await ana.act(`/${live.id}/join`);
  const { request } = await ana.act(`/${live.id}/audio/requests`, { idempotencyKey: randomUUID() });
  await felipe.act(`/${live.id}/audio/requests/${request.id}/review`, { decision: 'accept' });
  const { peerId } = await ana.act(`/${live.id}/join`);

  // Leaving revokes the tickets of this second, so the next one is delayed until its end.
  await sleep(1_000 - (Date.now() % 1_000));
  // Leaving just after a second has begun makes the next ticket wait for almost a whole second.
  // The ban, sent 100 milliseconds after the join, falls into that wait.
  await ana.act(`/${live.id}/leave`, { peerId });
  // Not awaited yet, because the ban has to arrive while this request is pending.
  const joining = ana.act(`/${live.id}/join`);
  await sleep(100);
  const ban = { action: 'ban', targetId: ana.id, reason: 'Incomoda todos', idempotencyKey: randomUUID() };
  await felipe.act(`/${live.id}/moderation`, ban);
  const { media, error } = await joining;
  expect(media).toBeUndefined();
  expect(error.code).toBe('LIVE_BANNED');
});

test('signing out ends a broadcast and a visit at once', async () => {
  // Ana signs in without `personOf`, whose `act` reaches only paths under `/lives`, because she
  // has to sign out too.
  const [felipe, ana] = [await personOf('felipe'), await server.signIn('ana')];
  const start = { title: 'Boa noite', category: 'Conversa' };
  const { live } = await felipe.act('', { ...start, idempotencyKey: randomUUID() });
  await felipe.act(`/${live.id}/join`);
  const { media: watched } = (await ana.post(`/lives/${live.id}/join`)).body;
  const { live: own } = (await ana.post('/lives', { ...start, idempotencyKey: randomUUID() })).body;
  await ana.post(`/lives/${own.id}/join`);

  await ana.post('/auth/logout');
  // One session holds both a visit, known by its own id, and a broadcast, known by the user id.
  // The commands are sent independently, so both lists are sorted before comparing.
  await vi.waitFor(() =>
    expect(orders.map(({ identity }) => identity).sort()).toEqual([watched.identity, ana.id].sort()),
  );
});

// LiveKit is configured here as in the other tests, but `mediaMap` returns undefined for a room
// with a `crowd`.
test('sample lives use the relay', async () => {
  const ana = await personOf('ana');
  const [sample] = (await server.guest.get('/lives')).lives;
  expect((await ana.act(`/${sample.id}/join`)).media.provider).toBe('orvik');
});
