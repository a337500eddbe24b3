/*
 * Runs plan purchases, missions and mode changes through the HTTP routes, with a new server for
 * each test and Ana signed in. She starts as a level 2 member without a plan, so she can buy at
 * once. Requests by Ana go through the public routes, while dev hooks move the clock, fill the
 * wallet or switch the mode. Where a number has no convenient route, the tests read or change the
 * service's own objects, as with the balance and the watched time. After jumps of days, they sign
 * in again before going on.
 */
import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { day, minute } from '../../contract/durations.ts';
import { sampleId, sampleLiveId } from '../people/sample_people.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';

let server: TestServer;
let ana: TestUser;
beforeEach(async () => {
  server = await startTestServer();
  ana = await server.signIn('ana');
});
afterEach(() => server.close());

const balance = () => server.service.wallets.diamonds.balance(sampleId(0));
const svip = () => ana.get('/svip');
/**
 * Builds a body with exactly the four keys that a purchase accepts. Revision 1 is the one that a
 * new server starts with. Each call makes a new request key, so a test that repeats a purchase has
 * to send the same object twice.
 */
const order = (planId = 'monthly', expectedPriceDiamonds = '5990') => ({
  planId,
  revision: 1,
  expectedPriceDiamonds,
  requestKey: randomUUID(),
});
const buy = (body: object) => ana.post('/svip/plan-purchases', body);

test('a plan is charged once per key, even if the key is repeated after the plan has ended', async () => {
  const before = balance();
  const daily = order('daily', '390');
  // Both requests carry one key. `Plans.buy` runs without a pause between looking up the key and
  // storing it, so the later request finds the first purchase and returns it.
  const [first, second] = await Promise.all([buy(daily), buy(daily)]);
  expect(first.body).toMatchObject({
    purchase: { planId: 'daily' },
    svip: { activeLevel: 3, equippedLevel: 3, membership: { planId: 'daily', nextLevel: null, missions: [] } },
    wallet: { balance: `${before - 390n}` },
  });
  expect(second.body.purchase).toEqual(first.body.purchase);

  // Two days outlast the daily plan of 86,400 seconds. The key is looked up before any other
  // check, so the repeated order returns the old purchase instead of buying a second day.
  await server.dev('POST', '/clock', { milliseconds: 2 * day });
  ana = await server.signIn('ana');
  // Her earlier level 2 lasts longer than the plan.
  expect((await buy(daily)).body.svip).toMatchObject({ activeLevel: 2, membership: {} });
  expect(balance()).toBe(before - 390n);
});

test('a member who is anonymous in rankings is so again with each new plan', async () => {
  // Enough for the three monthly plans of this test: 3 × 5990 = 17,970.
  await server.dev('POST', '/diamonds', { person: sampleId(0), amount: '20000' });
  // Reads what is in effect. The preference of the same name holds only the wish, which stays when
  // the level is too low for it.
  const isAnonymous = async () => (await svip()).rankingPrivacy.active;
  expect((await buy(order())).body.svip.rankingPrivacy.active).toBe(false);
  await ana.put('/svip/preferences', { anonymousRanking: true, showEntrance: false });
  // After the first month, Ana still has her earlier level 2, which lacks the benefit. Later, she is no member.
  for (const [level, showEntrance] of [
    [2, false],
    [0, true],
  ]) {
    // Each step outlasts a plan of 30 days. The level 2 membership runs for 60 days, so it's still
    // there after 31 days and gone after 62. With no membership left, `raiseLevel` starts from the
    // default preferences, which is why the entrance is shown again in the second round.
    await server.dev('POST', '/clock', { milliseconds: 31 * day });
    ana = await server.signIn('ana');
    expect([(await svip()).activeLevel, await isAnonymous()]).toEqual([level, false]);
    // Without the benefit, the app sends `false` with every other preference.
    if (level) await ana.put('/svip/preferences', { anonymousRanking: false, friendsOnly: true });
    await buy(order());
    expect(await isAnonymous()).toBe(true);
    expect((await svip()).preferences).toMatchObject({ anonymousRanking: true, showEntrance });
  }
});

test('plans are refused for the first reason that applies, and nothing is charged', async () => {
  const refusal = async (body: object) => {
    const { status, body: response } = await buy(body);
    return [status, response.error?.code];
  };
  const before = balance();
  expect(await refusal({ ...order(), extra: 1 })).toEqual([400, 'SVIP_PLAN_INVALID']);
  // Empties and freezes the wallet together, so that several reasons apply at once and the
  // expected codes show which one comes first.
  await server.dev('POST', '/diamonds', { person: sampleId(0), amount: `-${before}`, frozen: true });
  expect(await refusal(order('monthly', '1'))).toEqual([409, 'SVIP_PLAN_CHANGED']);
  expect(await refusal(order())).toEqual([403, 'WALLET_FROZEN']);
  await server.dev('POST', '/diamonds', { person: sampleId(0), frozen: false });
  // `requireBuyable` doesn't look at the balance. This refusal comes later, when the price is
  // charged, and must leave no plan behind, or the last purchase in this test would fail.
  expect(await refusal(order())).toEqual([409, 'INSUFFICIENT_BALANCE']);
  await server.dev('POST', '/diamonds', { person: sampleId(0), amount: '6000' });
  // Without `seconds` the mode changes at once, and without `keptSeconds` no member keeps an
  // earlier level. So `canAcquire` stays true, and it's the global mode that refuses the order.
  await server.dev('POST', '/svip/mode', { mode: 'recharge' });
  expect(await refusal(order())).toEqual([409, 'SVIP_PLAN_UNAVAILABLE']);
  await server.dev('POST', '/svip/mode', { mode: 'plan' });
  await server.dev('POST', '/demo', { enabled: true });
  expect(await refusal(order())).toEqual([403, 'SVIP_PLAN_ACCOUNT_REQUIRED']);
  await server.dev('POST', '/demo', { enabled: false });
  expect(balance()).toBe(6000n);
  expect((await buy(order())).status).toBe(200);
  // The price is wrong too, but the active plan is checked before the price.
  expect(await refusal(order('daily', '1'))).toEqual([409, 'SVIP_PLAN_ACTIVE']);
});

test('missions count what a member watches and likes, and unlock the next level', async () => {
  await buy(order());
  const hosts = ['kitchen', 'piano_bar', 'terrace', 'moon_sea', 'night_drive'].map(sampleLiveId);
  const visits = await Promise.all(
    hosts.map(async (live) => {
      const { peerId } = (await ana.post(`/lives/${live}/join`)).body;
      return { live, peerId };
    }),
  );
  // Moves the clock once for all five lives, then sends a heartbeat for each of them.
  const stay = async () => {
    await server.dev('POST', '/clock', { milliseconds: 40_000 });
    for (const { live, peerId } of visits) await ana.post(`/lives/${live}/heartbeat`, { peerId });
  };
  // Five stays are 200 seconds, which are 3 full minutes. If the lives were added up, they would
  // come to 1,000 seconds, or 16 minutes.
  for (let i = 0; i < 5; i++) await stay();
  await server.dev('POST', '/clock', { milliseconds: 6_000 });
  const { membership } = await svip();
  expect(membership.missions).toMatchObject([
    { type: 'visit_lives', completed: true, current: 5, target: 5 },
    // Five parallel windows count only the elapsed time.
    { type: 'watch_minutes', completed: false, current: 3 },
    { type: 'like_lives', current: 0 },
  ]);

  // Sets the watched time in the stored plan instead of moving the clock for that long. The visits
  // are already complete, so the likes below are the last step from the plan's initial level 6 to
  // 7.
  const { plan } = server.service.people.get(sampleId(0)).svip!;
  plan!.progress!.watched = 105 * minute;
  for (const live of hosts) {
    await ana.post(`/lives/${live}/likes`, { count: 1, idempotencyKey: randomUUID() });
  }
  expect(await svip()).toMatchObject({
    activeLevel: 7,
    equippedLevel: 7,
    membership: { earnedLevel: 7, nextLevel: 8 },
  });
});

test('after a change of mode, members keep their level for a while and can’t buy a plan during that time', async () => {
  await server.dev('POST', '/svip/mode', { mode: 'recharge', seconds: 60, keptSeconds: 600, notice: 'Muda tudo.' });
  expect((await svip()).acquisition).toMatchObject({
    displayMode: 'plan',
    canAcquire: true,
    pendingTransition: { targetMode: 'recharge', notice: 'Muda tudo.' },
  });
  // Reaches the moment of the change exactly. Ana's membership began before it, so she now keeps
  // the earlier mode for 600 seconds and can't buy in the meantime.
  await server.dev('POST', '/clock', { milliseconds: minute });
  const { acquisition } = await svip();
  expect(acquisition).toMatchObject({ displayMode: 'plan', globalMode: 'recharge', canAcquire: false });
  expect(acquisition.transition).toMatchObject({ notice: 'Muda tudo.' });
  // Ten minutes are exactly the 600 seconds kept. The kept time has to lie after the present to
  // count, so it's over at this very moment, although her membership runs on.
  await server.dev('POST', '/clock', { milliseconds: 10 * minute });
  expect((await svip()).acquisition).toMatchObject({ displayMode: 'recharge', canAcquire: true, transition: null });
});
