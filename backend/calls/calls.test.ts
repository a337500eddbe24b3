import { randomUUID } from 'node:crypto';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { MediaStreamTrack, RTCPeerConnection } from 'werift';
import { startTestServer, type TestServer } from '../testing/test_client.ts';
import { offerOf, speak } from '../testing/test_peer.ts';

let server: TestServer;
let caller: Awaited<ReturnType<typeof signedIn>>;
let callee: typeof caller;
let conversationId: string;

beforeAll(async () => {
  server = await startTestServer({ savesState: true });
  caller = await signedIn('diego');
  callee = await signedIn('aisha');
  conversationId = (await caller.post('/chat/conversations', { userId: callee.id })).body.conversation.id;
  const path = `/chat/conversations/${conversationId}`;
  expect((await caller.call()).body.error.code).toBe('CHAT_REQUEST_PENDING');
  await caller.post(`${path}/messages`, { type: 'text', text: 'Oi!', clientMessageId: randomUUID() });
  await callee.post(`${path}/request`, { action: 'accept' });
});
afterEach(async () => {
  const { call } = await caller.get('/chat/calls/active');
  if (call) await caller.act(call.id, 'end');
  await callee.post(`/chat/blocks/${caller.id}`, { blocked: false });
});
afterAll(() => server.close());

async function signedIn(name: string) {
  const user = await server.signIn(name);
  const { get, post } = user;
  return {
    ...user,
    call: (details: object = {}) =>
      post('/chat/calls', { conversationId, kind: 'audio', clientCallId: randomUUID(), ...details }),
    act: async (id: string, action: string) => (await post(`/chat/calls/${id}/action`, { action })).body.call,
    lastMessage: async () => (await get(`/chat/conversations/${conversationId}`)).conversation.lastMessage,
  };
}

/** Like the app, it hands over the switches when the user continues a call on another device. */
async function socketOf(person: typeof caller) {
  const { socket, received } = await person.openSocket('/chat');
  socket.on('message', (text) => {
    const { call } = JSON.parse(`${text}`);
    if (!call?.isElsewhere) return;
    void person.post(`/chat/calls/${call.id}/action`, {
      action: 'hand_over',
      microphoneOn: true,
      cameraOn: false,
    });
  });
  return received;
}

const wait = (seconds: number) => server.dev('POST', '/clock', { milliseconds: seconds * 1000 });

async function activeCall(kind = 'audio') {
  const { id } = (await caller.call({ kind })).body.call;
  expect((await callee.act(id, 'accept')).status).toBe('active');
  return id as string;
}

test('a repeated start rings once, and both users see the call until it ends', async () => {
  const key = { clientCallId: randomUUID() };
  const [one, again] = await Promise.all([caller.call(key), caller.call(key)]);
  const { call } = one!.body;
  expect(again!.body.call.id).toBe(call.id);
  expect(Date.parse(call.expiresAt) - Date.parse(call.serverTime)).toBeLessThanOrEqual(30_000);
  expect((await callee.get('/chat/calls/active')).call).toMatchObject({ id: call.id, status: 'ringing' });

  const stranger = await signedIn('vitor');
  expect((await stranger.get(`/chat/calls/${call.id}`)).error.code).toBe('CALL_NOT_FOUND');
  expect((await stranger.post(`/chat/calls/${call.id}/action`, { action: 'accept' })).status).toBe(404);

  const accepted = await callee.act(call.id, 'accept');
  expect(accepted.revision).toBeGreaterThan(call.revision);
  expect((await callee.call()).body.error.code).toBe('CALL_IN_PROGRESS');
  await wait(20);
  for (const person of [caller, callee]) await person.act(call.id, 'heartbeat');
  await wait(20);
  expect(await caller.act(call.id, 'end')).toMatchObject({ status: 'ended', endedReason: 'ended' });
  expect(await callee.lastMessage()).toMatchObject({ type: 'call', call: { kind: 'audio', durationSeconds: 40 } });
  expect((await callee.get('/chat/calls/active')).call).toBeNull();
});

test('a call ends when one side deletes the account, and the other still sees that', async () => {
  const [ana, kenji] = await Promise.all(['ana', 'kenji'].map(signedIn));
  const { conversation } = (await ana!.post('/chat/conversations', { userId: kenji!.id })).body;
  const { id } = (await ana!.call({ conversationId: conversation.id })).body.call;
  server.service.deleteAccount(kenji!.id);
  expect((await ana!.get(`/chat/calls/${id}`)).call).toMatchObject({ status: 'ended', callee: { id: kenji!.id } });
});

test('a user who is in a call can’t be called', async () => {
  const [ana, camila, rafael] = await Promise.all(['ana', 'camila', 'rafael'].map(signedIn));
  const callAna = async (from: typeof caller) => {
    const { conversation } = (await from.post('/chat/conversations', { userId: ana!.id })).body;
    return (await from.call({ conversationId: conversation.id })).body;
  };
  expect((await callAna(camila!)).call.status).toBe('ringing');
  expect((await callAna(rafael!)).error.code).toBe('CALL_BUSY');
});

test.each([
  ['the caller gives up', () => caller, 'cancel', 'cancelled'],
  ['the callee refuses', () => callee, 'reject', 'rejected'],
])('%s', async (_, person, action, endedReason) => {
  const { id } = (await caller.call()).body.call;
  expect(await person().act(id, action)).toMatchObject({ status: 'ended', endedReason });
  expect(await callee.act(id, 'accept')).toMatchObject({ status: 'ended', endedReason });
});

test('an unanswered call ends, and a late cancellation gets this result', async () => {
  const { id } = (await caller.call()).body.call;
  await wait(30);
  expect(await caller.act(id, 'cancel')).toMatchObject({ endedReason: 'no_answer' });
  const { unreadCount } = (await callee.get(`/chat/conversations/${conversationId}`)).conversation;
  expect(unreadCount).toBeGreaterThan(0);
});

test('a device that stops ringing does not end a call that another device has accepted', async () => {
  const id = await activeCall();
  expect((await callee.act(id, 'reject')).status).toBe('active');
  expect((await callee.act(id, 'end')).status).toBe('ended');
});

test('a call ends when one side disappears or blocks the other', async () => {
  const lost = await activeCall();
  for (const _ of [1, 2, 3]) {
    await wait(10);
    expect((await caller.act(lost, 'heartbeat')).status).toBe('active');
  }
  await wait(10);
  expect(await caller.act(lost, 'heartbeat')).toMatchObject({ status: 'ended', endedReason: 'disconnected' });

  const blocked = await activeCall();
  await callee.post(`/chat/blocks/${caller.id}`, { blocked: true });
  expect((await caller.get(`/chat/calls/${blocked}`)).call.endedReason).toBe('blocked');
  expect((await caller.call()).body.error.code).toBe('CHAT_BLOCKED');
});

test('a call survives a restart, and both users have time to reconnect', async () => {
  const id = await activeCall('video');
  await server.restart();
  await wait(30);
  expect((await callee.get('/chat/calls/active')).call).toMatchObject({ id, kind: 'video', status: 'active' });
  expect((await caller.act(id, 'end')).endedReason).toBe('ended');
});

async function offerMedia(device: typeof caller, id: string, connection: string, role = 'publisher') {
  const peer = new RTCPeerConnection({ iceServers: [] });
  peer.addTransceiver('audio', { direction: role === 'publisher' ? 'sendonly' : 'recvonly' });
  const description = await offerOf(peer);
  void peer.close();
  return device.post(`/chat/calls/${id}/media/offer`, { role, connection, description });
}

test('a device that gets the call from another one learns what was on there, or keeps everything off', async () => {
  const id = await activeCall('video');
  const laptop = await signedIn('diego');
  await socketOf(caller);
  const switchesFor = async (device: typeof caller, connection: string) =>
    (await offerMedia(device, id, connection)).body.switches;
  expect(await switchesFor(caller, 'a')).toBeUndefined();
  expect(await switchesFor(laptop, 'b')).toEqual({ microphoneOn: true, cameraOn: false });
  // After a reload, it knows its own.
  expect(await switchesFor(laptop, 'c')).toBeUndefined();
  // The laptop is offline.
  expect(await switchesFor(caller, 'd')).toEqual({ microphoneOn: false, cameraOn: false });
});

test('a call ends when the device that carries it is signed out, but not with another device', async () => {
  const id = await activeCall();
  const [laptop, phone] = [await signedIn('diego'), await signedIn('diego')];
  expect((await offerMedia(laptop, id, 'a')).status).toBe(200);
  const statusAfterSignOut = async (device: typeof caller) => {
    await device.post('/auth/logout');
    return (await callee.get(`/chat/calls/${id}`)).call.status;
  };
  expect([await statusAfterSignOut(phone), await statusAfterSignOut(laptop)]).toEqual(['active', 'ended']);
});

test('a device that reconnects by itself does not take the call back from another device of the user', async () => {
  const id = await activeCall();
  const laptop = await signedIn('diego');
  const offer = async (device: typeof caller, connection: string, role?: string) =>
    (await offerMedia(device, id, connection, role)).status;
  expect([await offer(caller, 'a'), await offer(caller, 'a')]).toEqual([200, 200]);
  // All ids are stored during the call.
  expect(await offer(caller, 'a'.repeat(60_000))).toBe(422);
  const news = await Promise.all([caller, laptop].map(socketOf));
  expect([await offer(laptop, 'b'), await offer(caller, 'a'), await offer(laptop, 'b')]).toEqual([200, 409, 200]);
  // It learns at once that the call is elsewhere, or from its next heartbeat.
  await vi.waitFor(() =>
    expect(news[0]).toMatchObject([{ type: 'ready' }, { type: 'call', call: { isElsewhere: true } }]),
  );
  expect(news[1]).toHaveLength(1);
  const beats = await Promise.all([caller, laptop].map((device) => device.act(id, 'heartbeat')));
  expect(beats.map(({ isElsewhere }) => isElsewhere)).toEqual([true, false]);
  // The user can take the call back.
  expect([await offer(caller, 'c'), await offer(laptop, 'b'), await offer(laptop, 'd')]).toEqual([200, 409, 200]);
  // The device that the user has left isn't connected when the other side starts to send.
  const offers: Promise<number>[] = [];
  for (const [device, other] of [
    [caller, laptop],
    [laptop, caller],
  ] as const) {
    offers.push(offer(device, `waiting ${offers.length}`, 'viewer'));
    await vi.waitFor(async () => expect((await other.act(id, 'heartbeat')).isElsewhere).toBe(true));
  }
  expect(await offer(callee, 'g')).toBe(200);
  expect(await Promise.all(offers)).toEqual([409, 200]);
  // It doesn't end the call by itself, either. The user can.
  const end = async (unlessElsewhere: boolean) =>
    (await caller.post(`/chat/calls/${id}/action`, { action: 'end', unlessElsewhere })).body.call.status;
  expect([await end(true), await end(false)]).toEqual(['active', 'ended']);
});

test('each side hears the other as soon as the other sends', async () => {
  const id = await activeCall();
  const peers: RTCPeerConnection[] = [];
  const offer = async (person: typeof caller, role: string, prepare: (peer: RTCPeerConnection) => void) => {
    const peer = new RTCPeerConnection({ iceServers: [] });
    peers.push(peer);
    prepare(peer);
    const description = await offerOf(peer);
    const { body } = await person.post(`/chat/calls/${id}/media/offer`, { role, description });
    if (body.description) await peer.setRemoteDescription(body.description);
    return body;
  };
  const listen = (person: typeof caller, heard: number[]) =>
    offer(person, 'viewer', (peer) => {
      peer.addTransceiver('audio', { direction: 'recvonly' });
      peer.onTrack.subscribe((track) => track.onReceiveRtp.subscribe(({ payload }) => heard.push(payload[0]!)));
    });
  const talk = (person: typeof caller, word: number) => {
    const track = new MediaStreamTrack({ kind: 'audio' });
    endings.push(speak(track, () => Buffer.from([word])));
    return offer(person, 'publisher', (peer) => void peer.addTransceiver(track, { direction: 'sendonly' }));
  };
  const endings: (() => void)[] = [];
  try {
    let early: string | undefined;
    const asked = listen(caller, []).then(({ error }) => {
      early = error.code;
    });
    while (!early) {
      for (const person of [caller, callee]) await person.act(id, 'heartbeat');
      await Promise.race([wait(8), asked]);
    }
    expect(early).toBe('MEDIA_WAITING');
    const heard: Record<'caller' | 'callee', number[]> = { caller: [], callee: [] };
    const waiting = listen(caller, heard.caller);
    await Promise.all([talk(caller, 1), talk(callee, 2), listen(callee, heard.callee)]);
    // Browsers accept only a stream name and a track name here.
    expect((await waiting).description.sdp).toMatch(/^a=msid:\S+ \S+\r?$/m);
    await vi.waitFor(() => expect([heard.caller[5], heard.callee[5]]).toEqual([2, 1]), 40_000);
    await caller.act(id, 'end');
    expect((await listen(caller, [])).error.code).toBe('CALL_NOT_ACTIVE');
  } finally {
    for (const end of endings) end();
    for (const peer of peers) void peer.close();
  }
}, 60_000);

test('a user can call back after lost calls and while the other is busy, but not keep ringing', async () => {
  await wait(60);
  for (let count = 0; count < 8; count++) {
    const id = await activeCall();
    expect((await callee.call()).body.error.code).toBe('CALL_IN_PROGRESS');
    await caller.act(id, 'end');
  }
  const ring = async () => {
    const { call, error } = (await callee.call()).body;
    if (call) await caller.act(call.id, 'reject');
    return error?.code;
  };
  const refusals: unknown[] = [];
  for (let count = 0; count < 7; count++) refusals.push(await ring());
  expect(refusals).toEqual([...Array(6).fill(undefined), 'TOO_MANY_REQUESTS']);
});
