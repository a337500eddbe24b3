import { afterEach, beforeEach, expect, test } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { SharedWallet } from '../wallet/shared_wallet.ts';
import { MembershipController } from './membership_controller.ts';
import { svipWebPlans } from './plans/plan_offer.ts';
import { readSvipState } from './svip_state.ts';

const now = Date.now();
const at = (milliseconds: number) => new Date(now + milliseconds).toISOString();

let svip: JsonMap;
let backend: FakeBackend;
let session: ReturnType<FakeBackend['session']>;
let controller: MembershipController;
beforeEach(async () => {
  svip = {
    enabled: true,
    activeLevel: 6,
    equippedLevel: 3,
    styles: [{ level: 3 }, { level: 5 }],
    preferences: { anonymousRanking: true, friendsOnly: true, showLiveBubble: false },
    rankingPrivacy: { enabled: true, eligible: true },
    acquisition: { displayMode: 'plan', globalMode: 'plan', canAcquire: true },
    membership: {},
    plans: {
      revision: 1,
      items: [{ id: 'daily', priceDiamonds: '390', durationSeconds: 86_400, initialLevel: 3, enabled: true }],
    },
    serverTime: at(0),
  };
  backend = new FakeBackend()
    .on('GET', '/svip', () => svip)
    .on('GET', '/wallet', () => ({ wallet: { balance: '500' } }))
    .on('PUT', '/svip/preferences', () => svip);
  session = backend.session({ id: crypto.randomUUID() });
  controller = new MembershipController(session);
  await controller.purchase!.initialize();
  await controller.load();
});
afterEach(() => controller.dispose());

test('a changed preference is sent with the current values of all others, even if another tab has changed them', async () => {
  const sent = () => backend.sent('PUT', '/svip/preferences').map(({ body }) => body);
  await controller.equip({ appearance: { showAvatarFrame: false } });
  svip = { ...svip, equippedLevel: 5, preferences: { anonymousRanking: false } };
  await controller.equip({ appearance: { frameStyleLevel: null } });
  svip = { ...svip, preferences: { anonymousRanking: true }, rankingPrivacy: { enabled: true, eligible: false } };
  await controller.equip({ level: 3 });
  await controller.equip({ anonymous: false });
  expect(sent()).toEqual([
    { styleLevel: 3, anonymousRanking: true, friendsOnly: true, showAvatarFrame: false },
    { styleLevel: 5, anonymousRanking: false, friendsOnly: false, frameStyleLevel: null },
    // A user who may no longer be anonymous doesn't request it.
    { styleLevel: 3, anonymousRanking: false, friendsOnly: false },
    { styleLevel: 5, anonymousRanking: false, friendsOnly: false },
  ]);
});

test('of two tabs, the second change waits until the first has taken effect', async () => {
  const arrives = Promise.withResolvers<void>();
  backend.on('PUT', '/svip/preferences', async ({ body }) => {
    await arrives.promise;
    svip = { ...svip, preferences: { ...body } };
    return svip;
  });
  const otherTab = new MembershipController(session);
  await otherTab.load();
  const switches = [controller.equip({ anonymous: false }), otherTab.equip({ appearance: { showLiveBubble: true } })];
  arrives.resolve();
  await Promise.all(switches);
  expect(svip.preferences).toMatchObject({ anonymousRanking: false, showLiveBubble: true });
  otherTab.dispose();
});

test('a plan that changes while the user reads its terms is not bought', async () => {
  const [offer] = svipWebPlans(svip);
  svip = { ...svip, plans: { ...(svip.plans as JsonMap), revision: 2 } };
  await controller.buyPlan(offer!, async (balance) => {
    expect(balance).toBe(500n);
    expect(controller.isOffered(offer!)).toBe(true);
    await controller.load({ quiet: true });
    expect(controller.isOffered(offer!)).toBe(false);
    return true;
  });
  expect(backend.sent('POST', '/svip/plan-purchases')).toEqual([]);
  expect(controller).toMatchObject({ buying: false, busy: false });
});

test('a load that started before a purchase does not undo it', async () => {
  const old = svip;
  const late = Promise.withResolvers<JsonMap>();
  backend.on('POST', '/svip/plan-purchases', () => {
    svip = { ...svip, activeLevel: 8 };
    return { purchase: {}, svip, wallet: {} };
  });
  const [offer] = svipWebPlans(svip);
  let load: Promise<void> | undefined;
  await controller.buyPlan(offer!, async () => {
    backend.on('GET', '/svip', () => late.promise);
    load = controller.load();
    return true;
  });
  expect(controller.svip?.activeLevel).toBe(8);
  backend.on('GET', '/svip', () => svip);
  late.resolve(old);
  await load;
  expect(controller.svip?.activeLevel).toBe(8);
});

test('a user who leaves the page during a purchase still sees the right balance', async () => {
  const wallet = SharedWallet.of(session.api);
  await wallet.load(session.user!.id);
  backend.on('POST', '/svip/plan-purchases', () => {
    controller.dispose();
    backend.on('GET', '/wallet', () => ({ wallet: { balance: '110' } }));
    return { purchase: {}, svip, wallet: {} };
  });
  await controller.buyPlan(svipWebPlans(svip)[0]!, async () => true);
  await expect.poll(() => wallet.label(session.user!.id)).toBe('110');
});

test("an expired membership disappears at once, according to the back-end's clock", async () => {
  // The device's clock is two minutes behind.
  svip = { ...svip, serverTime: at(120_000), styles: [{ level: 3, expiresAt: at(60_000) }], expiresAt: at(120_300) };
  await controller.load();
  const shown = controller.svip;
  svip = { ...svip, activeLevel: 0, expiresAt: null };
  expect(controller.svip).toBe(shown);
  await expect.poll(() => controller.svip?.activeLevel).toBe(0);
});

test('reads whether levels come from plans or recharges, and when that changes', () => {
  const acquisition = { displayMode: 'plan', globalMode: 'recharge', canAcquire: true };
  const read = (changes: JsonMap = {}, enabled: unknown = true) =>
    readSvipState({ enabled, serverTime: at(0), acquisition: { ...acquisition, ...changes } });
  expect(readSvipState({ acquisitionMode: 'recharge' }).mode).toBe('recharge');
  expect(readSvipState({ acquisitionMode: 'recharge', acquisition: {} }).mode).toBeUndefined();
  // The user can't buy while their own membership is still of the old kind.
  expect(read().openMode).toBeUndefined();
  expect(read({ globalMode: 'plan' }).openMode).toBe('plan');
  expect(read({ globalMode: 'plan' }, 'true').openMode).toBeUndefined();

  const transition = { id: 'a' };
  expect(read({ transition, legacyUntil: at(1) }).legacyTransition).toBeDefined();
  expect(read({ transition, legacyUntil: at(0) }).legacyTransition).toBeUndefined();
  expect(read({ transition: { id: 5 }, legacyUntil: at(1) }).legacyTransition).toBeUndefined();
  const pendingTransition = { id: 'b', targetMode: 'plan', effectiveAt: at(1) };
  expect(read({ pendingTransition }).pendingTransition).toMatchObject({ effectiveAt: new Date(at(1)) });
  expect(read({ pendingTransition: { ...pendingTransition, targetMode: 'x' } }).pendingTransition).toBeUndefined();
});

test('when a short plan ends, the level that lasts longer continues', () => {
  const styles = [1, 2, 3, 4].map((level) => ({ level, expiresAt: at(level > 2 ? 5 : 60) }));
  expect(readSvipState({ activeLevel: 4, expiresAt: at(5), styles }).afterwards?.level).toBe(2);
  expect(readSvipState({ activeLevel: 2, expiresAt: at(60), styles }).afterwards).toBeUndefined();
});
