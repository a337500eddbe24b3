/*
 * Checks what others see of a member: frame, bubble, entrance and anonymity in rankings. Each test
 * has its own server, where Ana starts at level 2 and therefore owns styles 1 and 2. Changes go
 * through the preferences route, and their effect is read from the public frames or from a
 * viewer's socket.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { day } from '../../contract/durations.ts';
import { sampleId, sampleLiveId } from '../people/sample_people.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';

const live = sampleLiveId('kitchen');

let server: TestServer;
let ana: TestUser;
beforeEach(async () => {
  server = await startTestServer();
  ana = await server.signIn('ana');
});
afterEach(() => server.close());

const prefer = (body: object) => ana.put('/svip/preferences', body);
/**
 * The frame as other users get it, not the member's own settings.
 */
const seen = async (id = sampleId(0)) => (await ana.get(`/users/frames?ids=${id}`)).frames[id];

test('a member can only wear styles that they own; choosing a bubble there takes off the one from the shop', async () => {
  expect(await seen()).toMatchObject({ id: 'svip-2', source: 'svip', svip: { level: 2, benefits: { title: true } } });
  await ana.put('/bubbles/equipment', { id: 'golden-dragon' });
  expect((await prefer({ frameStyleLevel: 1 })).body.preferences).toMatchObject({
    frameStyleLevel: 1,
    showEntrance: true,
  });
  expect(await seen()).toMatchObject({ id: 'svip-1', chatBubble: { id: 'golden-dragon' } });
  // Naming the bubble's level in the request is enough to take off the golden dragon, which came
  // from the shop and would cover it.
  await prefer({ bubbleStyleLevel: 1 });
  expect(await seen()).toMatchObject({ chatBubble: null, svip: { appearance: { bubbleLevel: 1 } } });
  // Style 9 isn't among Ana's two, and "no" isn't a boolean.
  for (const wrong of [{ styleLevel: 9 }, { showEntrance: 'no' }]) expect((await prefer(wrong)).status).toBe(422);

  // The membership's frame takes precedence, so the one from the collection appears only when this
  // is off.
  await prefer({ showAvatarFrame: false });
  const chosen = (await ana.get('/frames')).items.find(({ equipped }: { equipped: boolean }) => equipped);
  expect((await seen()).id).toBe(chosen.id);
});

test('viewers of a live see at once what a member puts on, and their entrance only once', async () => {
  const watcher = await server.signIn('camila');
  await watcher.post(`/lives/${live}/join`);
  // Opened before Ana joins, so that the socket gets her arrival.
  const { socket, received } = await watcher.openSocket(`/lives/${live}`);

  const join = async () => (await ana.post(`/lives/${live}/join`)).body;
  const { arrival, chatAfter } = await join();
  expect(arrival).toMatchObject({ type: 'arrival', arrival: { level: 2 }, user: { id: sampleId(0) } });
  expect(Number(arrival.id)).toBeGreaterThan(Number(chatAfter));
  expect((await join()).arrival).toBeNull();

  // Putting on this frame alone wouldn't change what viewers see, because the membership's frame
  // still covers it. The next request uncovers it.
  await ana.post('/frames/sakura/equip');
  await prefer({ showAvatarFrame: false });
  // Other socket messages contain only the counters.
  const shown = () => received.findLast(({ participants }) => participants)?.participants;
  await expect.poll(() => shown()?.find(({ id }: { id: string }) => id === sampleId(0)).frame.id).toBe('sakura');
  // Ana has joined twice, but viewers got a single arrival.
  expect(received.filter(({ messages }) => messages?.[0].type === 'arrival').length).toBe(1);
  socket.close();
});

test('when a membership ends, its styles are taken off and the user is no longer anonymous in rankings', async () => {
  // Level 5 has the ranking benefit, which Ana's level 2 lacks.
  await server.dev('POST', '/svip', { person: sampleId(0), level: 5 });
  expect((await prefer({ anonymousRanking: true })).body.rankingPrivacy.active).toBe(true);
  // Just beyond the 60 days that the dev hook grants.
  await server.dev('POST', '/clock', { milliseconds: 61 * day });
  ana = await server.signIn('ana');
  // Expired memberships are removed by a timer that runs every five seconds. Eight seconds leave
  // room for one run, and the test's own limit has to be longer than that.
  await expect.poll(async () => (await seen()).svip, { timeout: 8_000 }).toBeNull();
  expect(await ana.get('/svip')).toMatchObject({
    activeLevel: 0,
    styles: [],
    rankingPrivacy: { active: false },
  });
  // Preferences belong to a membership, so without one there is nothing to change.
  expect((await prefer({ showEntrance: true })).status).toBe(403);
}, 15_000);
