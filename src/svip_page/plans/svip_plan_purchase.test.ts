import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { secureStore } from '../../device/secure_store.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { type SvipPlanOffer, svipWebPlans } from './plan_offer.ts';
import { SvipPlanPurchase } from './svip_plan_purchase.ts';

const plan = { priceDiamonds: '390', durationSeconds: 86_400, initialLevel: 3, progression: 'instant', enabled: true };
const [daily, weekly] = svipWebPlans({
  plans: { revision: 2, items: ['daily', 'weekly'].map((id) => ({ id, ...plan })) },
}) as [SvipPlanOffer, SvipPlanOffer];

/** The device's store isn't cleared between tests, so each test gets a user of its own. */
let people = 0;

/** A back-end that sells one plan for each idempotency key. */
class Shop {
  readonly backend = new FakeBackend().on('POST', '/svip/plan-purchases', ({ body }) => this.sell(body!));
  readonly sold = new Map<unknown, unknown>();
  readonly userId = `member-${people++}`;
  readonly recordKey = `orvik.svip.plan.pending.v1.https%3A%2F%2Forvik.test.${this.userId}`;
  /** What goes wrong with the next order. */
  trouble: 'lost before' | 'lost after' | 'garbled' | [status: number, code: string] | undefined;

  sell({ requestKey, planId }: JsonMap): JsonMap {
    const { trouble } = this;
    this.trouble = undefined;
    if (trouble === 'lost before') throw this.backend.offline();
    if (Array.isArray(trouble)) throw this.backend.refuse(trouble[0], trouble[1], 'Recusado.');
    this.sold.set(requestKey, planId);
    if (trouble === 'lost after') throw this.backend.offline();
    return { purchase: {}, svip: {}, ...(trouble !== 'garbled' && { wallet: {} }) };
  }

  async tab(): Promise<SvipPlanPurchase> {
    const { userId } = this;
    const tab = new SvipPlanPurchase(this.backend.api(), { userId, isCurrent: () => true, isThere: () => true });
    await tab.initialize();
    return tab;
  }

  get plans(): unknown[] {
    return [...this.sold.values()];
  }
}

let shop: Shop;
beforeEach(() => {
  shop = new Shop();
});
afterEach(() => secureStore.delete(shop.recordKey));

test.each([
  'lost before',
  'lost after',
  'garbled',
  [429, 'TOO_MANY_REQUESTS'],
  [500, 'INTERNAL'],
  // A final code, but with a status that comes from a proxy and not from the back-end.
  [502, 'SVIP_PLAN_ACTIVE'],
  [409, 'SOMETHING_NEW'],
] as const)('a plan is bought once when its answer is %s, also after a reload', async (trouble) => {
  for (const isReloaded of [false, true]) {
    shop.sold.clear();
    let tab = await shop.tab();
    shop.trouble = trouble as Shop['trouble'];
    expect(await tab.purchase(daily)).toBe(false);
    expect(tab).toMatchObject({ busy: false, error: expect.anything(), pending: { planId: 'daily', revision: 2 } });
    if (isReloaded) {
      tab.dispose();
      tab = await shop.tab();
    }
    // While the order is unsettled, nothing else can be bought.
    expect(await tab.purchase(weekly)).toBe(false);
    expect(await tab.retry()).toBe(true);
    expect(tab).toMatchObject({ pending: undefined, error: undefined, result: { svip: {} } });
    expect(shop.plans).toEqual(['daily']);
    expect(await secureStore.read(shop.recordKey)).toBeUndefined();
  }
});

test('two tabs buy one plan: the second takes over the order of the first, and notices when it is settled', async () => {
  const [one, other] = [await shop.tab(), await shop.tab()];
  shop.trouble = 'lost after';
  await one.purchase(daily);
  await other.purchase(weekly);
  expect(other.pending).toEqual(one.pending);
  const third = await shop.tab();
  await third.recall();
  expect(third.pending).toEqual(one.pending);
  await one.retry();
  await third.recall();
  expect(third.pending).toBeUndefined();
  // The order isn't sent again: if the back-end had already forgotten the key, it would be a second purchase.
  const sent = shop.backend.requests.length;
  await other.retry();
  expect(other.pending).toBeUndefined();
  expect(shop.backend.requests).toHaveLength(sent);
  expect(shop.plans).toEqual(['daily']);
});

test('a refusal ends the order, also after the page was left: a refused plan is never bought later', async () => {
  const tab = await shop.tab();
  shop.trouble = [409, 'INSUFFICIENT_BALANCE'];
  const leaving = tab.purchase(daily);
  await expect.poll(() => shop.backend.requests.length).toBe(1);
  tab.dispose();
  await leaving;
  const next = await shop.tab();
  expect(next.pending).toBeUndefined();
  expect(await next.purchase(weekly)).toBe(true);
  expect(new Set(shop.backend.requests.map(({ body }) => body!.requestKey)).size).toBe(2);
});

test('nothing is sent if the order can not be stored on the device', async () => {
  const tab = await shop.tab();
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError');
  });
  await tab.purchase(daily);
  put.mockRestore();
  expect(tab).toMatchObject({ pending: undefined, error: { code: 'not_kept' } });
  expect(shop.backend.requests).toEqual([]);
  expect(await tab.purchase(daily)).toBe(true);
});

test('an unreadable record may have been paid, so nothing else can be bought', async () => {
  const order = { planId: 'daily', revision: 2, expectedPriceDiamonds: '390', requestKey: crypto.randomUUID() };
  for (const wrong of [
    { ...order, more: 1 },
    { ...order, requestKey: order.requestKey.toUpperCase() },
    'x'.repeat(5000),
  ]) {
    await secureStore.write(shop.recordKey, JSON.stringify(wrong));
    const tab = await shop.tab();
    expect(tab).toMatchObject({ ready: false, error: expect.anything() });
    expect(await tab.purchase(daily)).toBe(false);
  }
  await secureStore.write(shop.recordKey, JSON.stringify(order));
  expect((await shop.tab()).pending).toEqual(order);
});

test('malformed offers are left out', () => {
  const unsound = [{ priceDiamonds: '12.5' }, { initialLevel: 11 }, { durationSeconds: 0 }, { id: 'yearly' }];
  expect(svipWebPlans({ plans: { items: unsound.map((wrong) => ({ id: 'daily', ...plan, ...wrong })) } })).toEqual([]);
});
