import { expect, test, vi } from 'vitest';
import { page as screen } from 'vitest/browser';
import type { JsonMap } from '../../data/json.ts';
import { OrvikUser } from '../../people/orvik_user.ts';
import { markShownOnPage } from '../../session/outcome_snack_bar.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { memoryStore } from '../../testing/memory_store.ts';
import { renderSnackBars } from '../../testing/snack_bars.ts';
import { PayoutKeys } from './payout_keys.ts';
import { readPayouts } from './payout_response.ts';
import { Payouts } from './payouts.ts';

const yes = async () => true;

/** A back-end that executes each idempotency key once, and can lose its responses. */
class Earnings {
  coins = 1000;
  /** In dollars. */
  available: string | undefined;
  canRequest = true;
  /** The maximum length of the list of conversions. */
  listed = 50;
  readonly backend = new FakeBackend();
  /** Whether the next conversion or withdrawal loses its connection before or after it takes effect. */
  fault: 'none' | 'before' | 'after' = 'none';
  /** Whether the request for the outcome fails too. */
  staysBroken = true;
  readonly settings: JsonMap = {
    enabled: true,
    pixEnabled: true,
    paypalEnabled: true,
    maximumCents: 50_000,
    presets: [500],
    revision: 3,
  };
  private readonly done = new Map<unknown, JsonMap>();
  private held: Promise<void> | undefined;
  private isBroken = false;
  readonly store = memoryStore();

  constructor() {
    this.backend
      .on('GET', '/wallet/withdrawals', () => {
        const { isBroken } = this;
        this.isBroken = false;
        if (isBroken) throw this.backend.offline();
        return this.view();
      })
      .on('POST', '/wallet/convert', async ({ body }) => {
        await this.held;
        return this.once(body!, () => (this.coins -= Number(body!.amount)));
      })
      .on('POST', '/wallet/withdrawals', ({ body }) => this.once(body!, () => {}));
  }

  /** Opens the page for the same user, as in a new tab or after a reload. */
  async open(session: SessionController = this.backend.session()): Promise<Payouts> {
    const keysOf = (userId: string) => new PayoutKeys(session.api.base, userId, this.store);
    const payouts = new Payouts(session, keysOf);
    payouts.start();
    markShownOnPage(payouts);
    await expect.poll(() => payouts.busy).toBe(false);
    return payouts;
  }

  /** Holds back responses to conversions until the returned function is called. */
  hold(): () => void {
    const { promise, resolve } = Promise.withResolvers<void>();
    this.held = promise;
    return resolve;
  }

  sent(path: string): unknown[] {
    return this.backend.sent('POST', path).map(({ body }) => body);
  }

  private once(body: JsonMap, effect: () => void): JsonMap {
    const { fault } = this;
    this.fault = 'none';
    this.isBroken = fault !== 'none' && this.staysBroken;
    if (fault === 'before') throw this.backend.offline();
    if (!this.done.has(body.requestKey)) {
      this.done.set(body.requestKey, body);
      effect();
    }
    if (fault === 'after') throw this.backend.offline();
    return this.view();
  }

  private view(): JsonMap {
    const done = [...this.done.values()].reverse();
    return {
      settings: this.settings,
      wallet: { balance: String(this.coins), withdrawal: { available: this.available } },
      access: { canWithdraw: true },
      canRequest: this.canRequest,
      conversions: done
        .filter(({ amount }) => amount)
        .slice(0, this.listed)
        .map(({ requestKey, amount }) => ({ id: requestKey, usd: String(Number(amount) / 100) })),
      requests: done.filter(({ amountCents }) => amountCents).map(({ amountCents }) => ({ amountCents })),
    };
  }
}

async function convert(payouts: Payouts, coins: string): Promise<void> {
  payouts.edit('coins', coins);
  await payouts.submit('conversion', yes);
}

test.each(['before', 'after'] as const)(
  'a conversion whose response is lost %s it took effect is executed once',
  async (fault) => {
    const earnings = new Earnings();
    const [page, otherTab] = [await earnings.open(), await earnings.open()];
    earnings.fault = fault;
    await convert(page, '12,5');
    expect(page.error).toMatch(/conectar/);
    expect(page).toMatchObject({ tab: 'convert', fields: { coins: '12,5' } });

    await Promise.all([convert(page, '12.50'), convert(otherTab, '12,5')]);
    expect(earnings.coins).toBe(987.5);
    expect(page).toMatchObject({ error: undefined, tab: 'withdraw', fields: { coins: '' } });
    expect(page.snapshot?.coins).toBe('987.5');

    // After the success, the same amount is a new conversion.
    await convert(page, '12.5');
    expect(earnings.coins).toBe(975);
  },
);

test('a conversion whose response was lost is never shown as failed', async () => {
  const earnings = new Earnings();
  earnings.staysBroken = false;
  const page = await earnings.open();
  earnings.fault = 'after';
  await convert(page, '100');
  expect(page).toMatchObject({ error: undefined, tab: 'withdraw', fields: { coins: '' }, snapshot: { coins: '900' } });
  earnings.fault = 'before';
  await convert(page, '100');
  expect(page).toMatchObject({ error: expect.stringMatching(/conectar/), fields: { coins: '100' } });
});

test('after a reload, the same conversion keeps its key unless the back-end already lists it', async () => {
  const earnings = new Earnings();
  earnings.fault = 'before';
  await convert(await earnings.open(), '100');
  await convert(await earnings.open(), '100');
  const [first, second] = earnings.sent('/wallet/convert') as [JsonMap, JsonMap];
  expect(second.requestKey).toBe(first.requestKey);
  expect(earnings.coins).toBe(900);

  earnings.fault = 'after';
  await convert(await earnings.open(), '100');
  expect(earnings.coins).toBe(800);
  const reopened = await earnings.open();
  expect(reopened.snapshot?.coins).toBe('800');
  await convert(reopened, '100');
  expect(earnings.coins).toBe(700);
});

test('a user who leaves during a conversion, returns before it is done and repeats it has converted once', async () => {
  const earnings = new Earnings();
  const left = await earnings.open();
  const arrives = earnings.hold();
  const sent = convert(left, '100');
  await expect.poll(() => earnings.sent('/wallet/convert')).toHaveLength(1);
  left.dispose();
  const [page, looking] = [await earnings.open(), await earnings.open()];
  expect(page.snapshot?.coins).toBe('1000');
  const again = convert(page, '100');
  await expect.poll(() => earnings.sent('/wallet/convert')).toHaveLength(2);
  arrives();
  await Promise.all([sent, again]);
  expect([page.snapshot?.coins, earnings.coins]).toEqual(['900', 900]);
  await expect.poll(() => looking.snapshot?.coins).toBe('900');
});

test('after a conversion whose page was left, the same amount is a new one, even if old ones drop out of the list', async () => {
  const earnings = new Earnings();
  earnings.listed = 1;
  await convert(await earnings.open(), '100');
  const left = await earnings.open();
  const arrives = earnings.hold();
  const sent = convert(left, '100');
  await expect.poll(() => earnings.sent('/wallet/convert')).toHaveLength(2);
  left.dispose();
  arrives();
  await sent;
  await convert(await earnings.open(), '100');
  expect(earnings.coins).toBe(700);
});

test('a conversion that takes effect only after a reload is reported, and the balance is updated', async () => {
  const earnings = new Earnings();
  const session = earnings.backend.session();
  const payout = { kind: 'conversion', path: '/wallet/convert', body: { amount: '100' } } as const;
  const closed = new PayoutKeys(session.api.base, session.user!.id, earnings.store);
  const requestKey = await closed.keyFor(payout, async () =>
    readPayouts(await session.api.request('GET', '/wallet/withdrawals')),
  );
  renderSnackBars();
  const page = await earnings.open(session);
  expect(page.snapshot?.coins).toBe('1000');
  await session.api.request('POST', payout.path, { body: { ...payout.body, requestKey } });
  await expect.poll(() => page.snapshot?.coins, { timeout: 5000 }).toBe('900');
  await expect.element(screen.getByText('Conversão concluída.')).toBeVisible();
});

test('a payout whose response was lost is completed as soon as the list shows it', async () => {
  const earnings = new Earnings();
  const page = await earnings.open();
  earnings.fault = 'after';
  await convert(page, '100');
  expect(page.fields.coins).toBe('100');
  await page.load();
  expect(page).toMatchObject({ tab: 'withdraw', error: undefined, fields: { coins: '' } });
});

test('a conversion from another tab is not taken for one that never arrived', async () => {
  const earnings = new Earnings();
  const [page, otherTab] = [await earnings.open(), await earnings.open()];
  await convert(otherTab, '100');
  earnings.fault = 'before';
  await convert(page, '100');
  await page.load();
  expect(page).toMatchObject({ tab: 'convert', fields: { coins: '100' } });
  await page.submit('conversion', yes);
  expect(earnings.coins).toBe(800);
});

test('a withdrawal keeps its key until one of its fields changes', async () => {
  const earnings = new Earnings();
  const page = await earnings.open();
  page.edit('dollars', '12,5');
  page.chooseAmount();
  page.edit('name', ' Ana Lima ');
  page.edit('key', 'ana@pix');
  for (const name of [' Ana Lima ', 'Ana Lima', 'Ana M. Lima']) {
    earnings.fault = 'before';
    page.edit('name', name);
    await page.submit('withdrawal', yes);
  }
  const [first, again, other] = earnings.sent('/wallet/withdrawals') as [JsonMap, JsonMap, JsonMap];
  expect(first).toEqual({
    amountCents: '1250',
    method: 'pix',
    recipient: { name: 'Ana Lima', key: 'ana@pix' },
    revision: 3,
    requestKey: expect.any(String),
  });
  expect(again).toEqual(first);
  expect(other.requestKey).not.toBe(first.requestKey);
  await page.submit('withdrawal', yes);
  expect(page).toMatchObject({
    tab: 'history',
    chosenCents: undefined,
    fields: { name: '', key: '', dollars: '12,5' },
  });
});

test.each([
  ['0,05', '5', undefined],
  ['500', '50000', undefined],
  // Digits of an Arabic keyboard.
  ['١٢٫٥', '1250', undefined],
  ['0,04', undefined, 'Escolha um valor dentro do limite de saque.'],
  ['500.01', undefined, 'Escolha um valor dentro do limite de saque.'],
  ['1.999', undefined, 'Informe USD com até duas casas decimais.'],
  ['05', undefined, 'Informe USD com até duas casas decimais.'],
  ['-1', undefined, 'Informe USD com até duas casas decimais.'],
])('a withdrawal of %s: %s cents, %s', async (typed, chosenCents, error) => {
  const page = await new Earnings().open();
  page.edit('dollars', typed);
  page.chooseAmount();
  expect(page).toMatchObject({ chosenCents, error });
});

test('amounts above the known balance are rejected', async () => {
  const earnings = new Earnings();
  earnings.available = '12.509';
  const page = await earnings.open();
  const chosen = (dollars: string) => {
    page.edit('dollars', dollars);
    page.chooseAmount();
    return [page.isTooMuch('dollars'), page.chosenCents];
  };
  expect(chosen('12,51')).toEqual([true, undefined]);
  expect(chosen('12,5')).toEqual([false, '1250']);

  // After the withdrawal, the field keeps its amount, which isn't an error.
  earnings.available = '0';
  earnings.canRequest = false;
  await page.load();
  expect(page.isTooMuch('dollars')).toBe(false);

  const ask = vi.fn(yes);
  page.edit('coins', '1000,000001');
  await page.submit('conversion', ask);
  expect(ask).not.toHaveBeenCalled();
  await convert(page, '1000');
  expect(earnings.coins).toBe(0);
});

test('invalid amounts are neither confirmed nor sent', async () => {
  const earnings = new Earnings();
  const page = await earnings.open();
  const ask = vi.fn(yes);
  for (const coins of ['10,1234567', '007', '', '1e3']) {
    page.edit('coins', coins);
    await page.submit('conversion', ask);
    expect(page.error).toBe('Informe a quantidade de Orvik com até seis casas decimais.');
  }
  expect(ask).not.toHaveBeenCalled();
  await convert(page, ' 10,123456 ');
  expect(earnings.sent('/wallet/convert')).toMatchObject([{ amount: '10.123456' }]);
});

test('a withdrawal without a recipient is not confirmed', async () => {
  const page = await new Earnings().open();
  page.edit('dollars', '5');
  page.chooseAmount();
  const ask = vi.fn(yes);
  page.edit('name', ' ');
  await page.submit('withdrawal', ask);
  expect(page.error).toBe('Informe o nome do titular.');
  page.edit('name', 'Ana');
  await page.submit('withdrawal', ask);
  expect(page.error).toBe('Informe a chave Pix.');
  page.chooseMethod('paypal');
  await page.submit('withdrawal', ask);
  expect(page.error).toBe('Informe o e-mail da conta PayPal.');
  expect(ask).not.toHaveBeenCalled();
});

test('nothing is sent if the device can not store the key', async () => {
  const earnings = new Earnings();
  const page = await earnings.open();
  earnings.store.write = () => Promise.reject(new Error('full'));
  await convert(page, '100');
  expect(page.error).toContain('nada foi enviado');
  expect(earnings.sent('/wallet/convert')).toEqual([]);
});

test('a key that the device can not delete is not reused for a later conversion', async () => {
  const earnings = new Earnings();
  const page = await earnings.open();
  const { delete: forget } = earnings.store;
  earnings.store.delete = () => Promise.reject(new Error('closing'));
  await convert(page, '100');
  earnings.store.delete = forget;
  await convert(page, '100');
  expect(earnings.coins).toBe(800);
});

test('the next user starts with empty fields, and nothing is sent in their name', async () => {
  const earnings = new Earnings();
  const session = earnings.backend.session();
  const page = await earnings.open(session);
  page.edit('dollars', '5');
  page.edit('name', 'Ana');
  page.edit('key', 'ana@pix');
  page.chooseAmount();
  page.chooseMethod('paypal');
  const ask = vi.fn(async () => {
    session.user = new OrvikUser({ ...session.user!, id: 'bia' });
    session.clearMessage();
    expect(page).toMatchObject({
      snapshot: undefined,
      chosenCents: undefined,
      method: 'pix',
      fields: { coins: '', dollars: '', name: '', key: '' },
    });
    return true;
  });
  await page.submit('withdrawal', ask);
  expect(ask).toHaveBeenCalled();
  await expect.poll(() => page.busy).toBe(false);
  expect(earnings.sent('/wallet/withdrawals')).toEqual([]);

  page.edit('dollars', 'muito');
  page.chooseAmount();
  expect(page.error).toBeDefined();
  session.user = undefined;
  session.clearMessage();
  expect(page).toMatchObject({ snapshot: undefined, error: undefined, busy: false });
});

test('the payment method follows what is offered', async () => {
  const earnings = new Earnings();
  earnings.settings.pixEnabled = false;
  expect(await earnings.open()).toMatchObject({ method: 'paypal' });
});
