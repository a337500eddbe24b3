import { afterEach, describe, expect, it, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { secureStore } from '../../device/secure_store.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { paymentNotice } from './real_or_test_payment.tsx';
import { RechargeController } from './recharge_controller.ts';

const offer = (id: string, diamonds: number) => ({
  id,
  revision: 1,
  baseDiamonds: `${diamonds}`,
  bonusDiamonds: '0',
  totalDiamonds: `${diamonds}`,
  price: { amountMinor: `${diamonds}`, currency: 'BRL', currencyExponent: 2, country: 'BR', channel: 'web' },
});

/** The device's storage isn't cleared between tests, so each test gets a user of its own. */
let people = 0;

/** A back-end that creates one order for each idempotency key. */
class Shop {
  readonly backend = new FakeBackend();
  readonly api = this.backend.api();
  readonly orders: JsonMap[] = [];
  readonly userId = `buyer-${people++}`;
  readonly recordKey = `orvik.recharge.pending.v1.https%3A%2F%2Forvik.test.${this.userId}`;
  /** The status of new orders. */
  status = 'credited';
  /** What goes wrong with the next order. */
  trouble: 'lost before' | 'lost after' | [status: number, code: string] | undefined;
  private readonly tabs: RechargeController[] = [];

  constructor(catalog: JsonMap = { paymentMethods: ['pix'] }) {
    this.backend
      .on('GET', '/recharge/catalog', () => ({
        packages: [offer('small', 60), offer('large', 300)],
        simulationEnabled: true,
        ...catalog,
      }))
      .on('GET', '/wallet/recharges', ({ query }) => {
        const key = query.get('requestKey');
        return { orders: this.orders.filter(({ requestKey }) => key === null || requestKey === key) };
      })
      .on('POST', '/wallet/recharges', ({ body }) => this.take(body!));
  }

  take(body: JsonMap): JsonMap {
    const { trouble } = this;
    this.trouble = undefined;
    if (trouble === 'lost before') throw this.backend.offline();
    if (Array.isArray(trouble)) throw this.backend.refuse(trouble[0], trouble[1], 'Recusado pela loja.');
    let order = this.orders.find(({ requestKey }) => requestKey === body.requestKey);
    if (!order) {
      const { requestKey, gateway, packageId } = body;
      order = { id: `order-${this.orders.length}`, status: this.status, requestKey, gateway, packageId };
      this.orders.push(order);
    }
    if (trouble === 'lost after') throw this.backend.offline();
    return { order };
  }

  /** Opens the packages in a new tab for the same user. */
  async tab(): Promise<RechargeController> {
    const controller = new RechargeController(this.api, { channel: 'web', userId: this.userId });
    this.tabs.push(controller);
    await controller.initialize();
    return controller;
  }

  get posted(): number {
    return this.backend.sent('POST', '/wallet/recharges').length;
  }

  async close(): Promise<void> {
    for (const tab of this.tabs) tab.dispose();
    await secureStore.delete(this.recordKey);
  }
}

let shop: Shop;
const openShop = (catalog?: JsonMap) => {
  shop = new Shop(catalog);
  return shop;
};
afterEach(() => shop.close());

const small = (tab: RechargeController) => tab.packages[0]!;
const large = (tab: RechargeController) => tab.packages[1]!;

describe('a package is ordered once', () => {
  it.each([
    { trouble: 'lost before', next: 'retried' },
    { trouble: 'lost before', next: 'restarted' },
    { trouble: 'lost after', next: 'retried' },
    { trouble: 'lost after', next: 'restarted' },
    { trouble: [500, 'INTERNAL'], next: 'retried' },
    { trouble: [429, 'TOO_MANY_REQUESTS'], next: 'restarted' },
  ] as const)('when the response is $trouble and the app is $next', async ({ trouble, next }) => {
    openShop();
    let tab = await shop.tab();
    shop.trouble = trouble as Shop['trouble'];
    expect(await tab.purchase(small(tab))).toBe(false);
    expect(tab.attempt).toBeDefined();
    if (next === 'restarted') {
      tab.dispose();
      tab = await shop.tab();
    }
    // While the attempt is unsettled, no other package can be bought.
    if (tab.attempt) await tab.purchase(large(tab));
    expect(tab).toMatchObject({ attempt: undefined, order: { status: 'credited' }, error: undefined });
    expect(shop.orders).toMatchObject([{ packageId: 'small' }]);
    expect(await secureStore.read(shop.recordKey)).toBeUndefined();
  });

  it("when the device can't save the order: nothing is sent, and the user can start over", async () => {
    openShop();
    const tab = await shop.tab();
    const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
      throw new DOMException('Full', 'QuotaExceededError');
    });
    await tab.purchase(small(tab));
    put.mockRestore();
    expect(shop.posted).toBe(0);
    expect(tab).toMatchObject({ attempt: undefined, isLocked: false, error: expect.stringContaining('Libere espaço') });
    expect(await tab.purchase(large(tab))).toBe(true);
    expect(shop.orders).toMatchObject([{ packageId: 'large' }]);
  });

  it('when the device fails after the order was sent: its outcome can still be requested', async () => {
    openShop();
    const tab = await shop.tab();
    shop.trouble = 'lost after';
    await tab.purchase(small(tab));
    const get = vi.spyOn(IDBObjectStore.prototype, 'get').mockImplementation(() => {
      throw new DOMException('Broken', 'UnknownError');
    });
    expect(await tab.resolve(true)).toBe(true);
    get.mockRestore();
    expect(shop.orders).toHaveLength(1);
    // The settled order couldn't be deleted from the device. It isn't taken for the next one.
    expect(await tab.purchase(large(tab))).toBe(true);
    expect(shop.orders).toMatchObject([{ packageId: 'small' }, { packageId: 'large' }]);
  });
});

describe('two tabs', () => {
  it('buy one after the other: the second tab takes over the unsettled order of the first', async () => {
    openShop();
    shop.status = 'pending';
    const [first, second] = [await shop.tab(), await shop.tab()];
    await first.purchase(small(first));
    await second.purchase(large(second));
    expect(shop.orders).toMatchObject([{ packageId: 'small' }]);
    expect(second.order?.id).toBe('order-0');

    shop.orders[0]!.status = 'credited';
    expect([await first.resolve(false), await second.resolve(false)]).toEqual([true, true]);
    await second.purchase(large(second));
    expect(shop.orders).toHaveLength(2);
  });

  it('share one order: if it was refused in one tab, the other does not send it again', async () => {
    openShop();
    const first = await shop.tab();
    shop.trouble = 'lost before';
    await first.purchase(small(first));
    const second = await shop.tab();
    shop.trouble = [409, 'RECHARGE_OFFER_CHANGED'];
    await first.resolve(true);
    await second.resolve(true);
    expect(shop.orders).toEqual([]);
    expect(second.attempt).toBeUndefined();
  });
});

test.each([
  { answer: [409, 'RECHARGE_OFFER_CHANGED'], isFree: true },
  { answer: [503, 'RECHARGE_DISABLED'], isFree: true },
  { answer: [503, 'MAINTENANCE'], isFree: false },
  { answer: [400, 'SOMETHING_ELSE'], isFree: false },
] as const)('after $answer another package can be chosen: $isFree', async ({ answer, isFree }) => {
  openShop();
  const tab = await shop.tab();
  shop.trouble = [...answer];
  await tab.purchase(small(tab));
  expect(tab.attempt === undefined).toBe(isFree);
  expect((await secureStore.read(shop.recordKey)) === undefined).toBe(isFree);
  expect(tab.error).toContain(answer[0] === 503 && !isFree ? 'a mesma tentativa' : 'Recusado pela loja.');
});

test('an old attempt that the shop will never accept does not block further purchases', async () => {
  openShop();
  const tab = await shop.tab();
  shop.trouble = 'lost before';
  await tab.purchase(small(tab));
  shop.trouble = [409, 'BALANCE_LIMIT'];
  await tab.resolve(true);
  expect(tab.attempt).toBeDefined();
  shop.trouble = [409, 'PAYMENT_UNAVAILABLE'];
  await tab.resolve(true);
  expect(tab).toMatchObject({ attempt: undefined, error: 'Recusado pela loja.' });
});

describe('a user who signs out', () => {
  it('finds the unsettled purchase again, and no other user does', async () => {
    openShop();
    const tab = await shop.tab();
    shop.backend.on('POST', '/wallet/recharges', async ({ body }) => {
      await shop.api.clearSession();
      return shop.take(body!);
    });
    await tab.purchase(small(tab));
    expect(tab.order).toBeUndefined();
    const other = new RechargeController(shop.api, { channel: 'web', userId: 'somebody else' });
    await other.initialize();
    expect(other.attempt ?? other.order).toBeUndefined();
    other.dispose();
    expect((await shop.tab()).order?.status).toBe('credited');
  });

  it('can buy after the next sign-in, if the sign-out happened while the stored purchase was being loaded', async () => {
    openShop();
    const earlier = new RechargeController(shop.api, { channel: 'web', userId: shop.userId });
    const beginning = earlier.initialize();
    await shop.api.clearSession();
    await beginning;
    expect(earlier).toMatchObject({ loading: false, initialized: false });
    earlier.dispose();
    const tab = await shop.tab();
    expect(await tab.purchase(small(tab))).toBe(true);
  });
});

const body = {
  packageId: 'small',
  revision: 1,
  country: 'BR',
  currency: 'BRL',
  channel: 'web',
  requestKey: '0b0ee2c4-6c1c-4f5e-9a62-0f1f4d5c3a11',
};
test.each([
  { found: 'a record of another version', record: { body: { ...body, requestKey: 'ABC' } }, isKept: true },
  { found: 'a record that is too long', record: { body, offer: { text: 'x'.repeat(33_000) } }, isKept: true },
  { found: 'a record without a purchase', record: { body: {} }, isKept: false },
  { found: 'unreadable text', record: undefined, isKept: false },
])('$found on the device blocks further purchases: $isKept', async (example) => {
  openShop();
  await secureStore.write(shop.recordKey, example.record ? JSON.stringify(example.record) : '{"body":');
  const tab = await shop.tab();
  expect(tab.initialized).toBe(!example.isKept);
  expect(tab.error !== undefined).toBe(example.isKept);
  expect((await secureStore.read(shop.recordKey)) !== undefined).toBe(example.isKept);
});

describe('a gateway', () => {
  const catalog = {
    paymentMethods: ['pix'],
    gateways: [{ gateway: 'cashfree', method: 'upi', label: 'UPI', environment: 'sandbox' }],
  };
  const buy = async () => {
    openShop(catalog);
    shop.status = 'pending';
    const tab = await shop.tab();
    tab.selectPayment('cashfree:upi');
    tab.phone = ' +91 98765 43210 ';
    await tab.purchase(small(tab));
    return tab;
  };

  it('gets its own method names and the phone number, and is only polled once the user may have paid', async () => {
    const tab = await buy();
    const [request] = shop.backend.sent('POST', '/wallet/recharges');
    expect(request!.body).toMatchObject({ gateway: 'cashfree', paymentMethod: 'upi', phone: '+91 98765 43210' });
    const checks = () => shop.backend.sent('POST', '/web-payments/:id/check').length;
    expect(checks()).toBe(0);
    expect(paymentNotice(tab)).toBe('PAGAMENTO DE TESTE · SEM COBRANÇA REAL');
    shop.backend.on('POST', '/web-payments/:id/check', () => ({ order: { ...shop.orders[0], status: 'credited' } }));
    expect(await tab.resolve(false)).toBe(true);
    expect(checks()).toBe(1);
  });

  it('that does not respond hides neither the order nor credited diamonds', async () => {
    const tab = await buy();
    shop.backend.on('POST', '/web-payments/:id/check', () => {
      throw shop.backend.refuse(502);
    });
    tab.dispose();
    const later = await shop.tab();
    expect(later).toMatchObject({ order: { status: 'pending' }, paymentMethod: 'cashfree:upi' });
    expect(later.error).toBeDefined();
    shop.orders[0]!.status = 'credited';
    expect(await later.resolve(false)).toBe(true);
  });
});

test('the first prices are those of Brazil, and other markets can be chosen', async () => {
  const { backend } = openShop({ availableMarkets: [{ country: 'JP', currency: 'JPY' }] });
  const tab = await shop.tab();
  await tab.loadCatalog({ country: 'JP', currency: 'JPY' });
  expect(backend.sent('GET', '/recharge/catalog').map(({ query }) => Object.fromEntries(query))).toMatchObject([
    { country: 'BR', currency: 'BRL' },
    { country: 'JP', currency: 'JPY' },
  ]);
});

test('packages that load again remove the error of the catalog, but not that of an order', async () => {
  openShop();
  const tab = await shop.tab();
  const packages = await shop.backend.api().request('GET', '/recharge/catalog');
  const loseAndLoad = async () => {
    shop.backend.on('GET', '/recharge/catalog', () => {
      throw shop.backend.offline();
    });
    await tab.loadCatalog({ preserveError: true });
    expect(tab.error).toBeDefined();
    shop.backend.on('GET', '/recharge/catalog', () => packages);
    await tab.loadCatalog({ preserveError: true });
  };
  await loseAndLoad();
  expect(tab.error).toBeUndefined();
  shop.trouble = [409, 'BALANCE_LIMIT'];
  await tab.purchase(small(tab));
  await loseAndLoad();
  expect(tab.error).toBe('Recusado pela loja.');
});

test('of two markets chosen in quick succession, the later one is shown', async () => {
  openShop();
  const tab = await shop.tab();
  let answerFirst = () => {};
  shop.backend.on('GET', '/recharge/catalog', async ({ query }) => {
    const country = query.get('country')!;
    if (country === 'PT') {
      await new Promise<void>((resolve) => {
        answerFirst = resolve;
      });
    }
    return { packages: [offer(country, 1)], simulationEnabled: true, paymentMethods: ['pix'] };
  });
  const first = tab.loadCatalog({ country: 'PT', currency: 'EUR' });
  await tab.loadCatalog({ country: 'MX', currency: 'MXN' });
  answerFirst();
  await first;
  expect(tab.packages).toMatchObject([{ id: 'MX' }]);
  expect(tab.loading).toBe(false);
});
