/*
 * Tests the simulated rooms and guests through the same interface that real users have. `ask`
 * always addresses one sample room and sends as whoever `user` currently is, so tests change
 * person by assigning that variable. Simulated guests act on clock ticks, which is why most tests
 * move the clock second by second.
 */
import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RTCPeerConnection } from 'werift';
import { sampleLiveId } from '../../people/sample_people.ts';
import { startTestServer, type TestServer, type TestUser } from '../../testing/test_client.ts';
import { offerOf } from '../../testing/test_peer.ts';
import { Lives } from '../lives.ts';

let server: TestServer;
let user: TestUser;
const room = `/lives/${sampleLiveId('varanda')}`;

beforeEach(async () => {
  server = await startTestServer();
  user = await server.signIn('ana');
});
afterEach(() => server.close());

const ask = async (method: string, path: string, body?: object) => (await user.request(method, room + path, body)).body;

test('a sample room sends voices and music, and is in the list of lives', async () => {
  const { lives } = await server.guest.get('/lives?limit=50');
  expect(lives.filter(({ source }: { source: string }) => source === 'audio').length).toBeGreaterThan(1);

  const { peerId } = await ask('POST', '/join', {});
  const peer = new RTCPeerConnection({ iceServers: [] });
  try {
    // Counts packets per seat. Tracks arrive in seat order, so the running number is the seat's
    // index.
    const heard: number[] = [];
    for (let seat = 0; seat < 4; seat++) peer.addTransceiver('audio', { direction: 'recvonly' });
    let seats = 0;
    peer.onTrack.subscribe((track) => {
      const seat = seats++;
      heard[seat] = 0;
      track.onReceiveRtp.subscribe(() => {
        heard[seat]! += 1;
      });
    });
    const description = await offerOf(peer);
    await peer.setRemoteDescription((await ask('POST', '/media', { peerId, description })).description);
    // This room has a host and two guests. Their three seats must all send, and the fourth is
    // empty.
    await vi.waitFor(() => expect(Math.min(...heard.slice(0, 3))).toBeGreaterThan(20), 8000);
    expect(heard[3]).toBe(0);
  } finally {
    await peer.close();
  }
}, 20_000);

test('a listener who asks for a seat gets one, even if all are taken', async () => {
  // Without this, the sample hosts leave requests unanswered.
  server.service.audience = true;
  await ask('POST', '/join', {});
  const others = ['sofia', 'diego'];
  // Three of the four seats are taken at the start. Ana gets the free one, and for Sofia and Diego
  // a simulated guest has to leave each time.
  for (const name of ['ana', ...others]) {
    user = await server.signIn(name);
    await ask('POST', '/join', {});
    await ask('POST', '/audio/requests', { idempotencyKey: randomUUID() });
    // A request is accepted once it is 3.5 seconds old, so six ticks are enough.
    for (let second = 0; second < 6; second++) await server.dev('POST', '/clock', { milliseconds: 1000 });
    expect((await ask('GET', '/audio')).audio.mySeat, name).toBeGreaterThan(0);
  }
  expect((await ask('GET', '/audio')).audio.seats).toHaveLength(4);
});

test('a guest who leaves frees the seat, even if a simulated listener is the same person', async () => {
  server.service.audience = true;
  user = await server.signIn('rafael');
  const { id } = user;
  // Makes sure that the test has its special case: Rafael is also in the room's simulated crowd.
  // That must not count as his presence once he has visited with a browser.
  expect(
    server.service
      .get(Lives)
      .get(sampleLiveId('varanda'))
      .simulatedViewers.map((person) => person.id),
  ).toContain(id);
  const { peerId } = await ask('POST', '/join', {});
  await ask('POST', '/audio/requests', { idempotencyKey: randomUUID() });
  const pass = async (seconds: number) => {
    for (let second = 0; second < seconds; second++) await server.dev('POST', '/clock', { milliseconds: 1000 });
  };
  await pass(6);
  expect((await ask('GET', '/audio')).audio.mySeat).toBeGreaterThan(0);
  await ask('POST', '/leave', { peerId });
  // Longer than a seat is kept for somebody who has left. Ana then reads the state, because Rafael
  // is no longer in the room.
  await pass(15);
  user = await server.signIn('ana');
  await ask('POST', '/join', {});
  const { seats } = (await ask('GET', '/audio')).audio;
  expect(seats.map(({ user }: { user: { id: string } }) => user.id)).not.toContain(id);
});

test('a simulated listener asks a real host for a seat, and is heard until the host removes them', async () => {
  server.service.audience = true;
  user = await server.signIn('felipe');
  const order = { title: 'Alguém aí?', idempotencyKey: randomUUID() };
  const { live } = (await user.post('/lives/audio', order)).body;
  const host = async (method: string, path: string, body?: object) =>
    (await user.request(method, `/lives/${live.id}${path}`, body)).body;
  await host('POST', '/join', {});
  // Reads the state before every simulated second, which also keeps the host present. Gives up
  // after 400 seconds.
  const until = async (isSo: (state: { requests: { id: string }[]; seats: { user: { id: string } }[] }) => boolean) => {
    for (let second = 0; second < 400; second++) {
      const { audio } = await host('GET', '/audio');
      if (isSo(audio)) return audio;
      server.service.clock.shift(1_000);
    }
    throw new Error('Nobody did');
  };
  const { requests } = await until((state) => state.requests.length > 0);
  await host('POST', `/audio/requests/${requests[0].id}/review`, { decision: 'accept' });
  // Must be in place before the next tick, in which the accepted guest starts to be heard.
  const play = vi.spyOn(server.service.get(Lives).relay, 'play');
  server.service.clock.shift(1_000);
  expect(play).toHaveBeenCalledWith(`${live.id}/seat-1`, expect.anything());
  await host('POST', `/audio/seats/${requests[0].user.id}/remove`, {});
  expect((await host('GET', '/audio')).audio.seats).toHaveLength(1);
});
