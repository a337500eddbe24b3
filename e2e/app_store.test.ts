/*
 * Tests purchases through a phone's app store when responses get lost, the app is closed or the
 * account changes. `PhoneStore` lives in the test process and puts a host object into the page,
 * which passes the app's calls to `respond`. Payments travel back through `tell`, which reaches
 * the app only while it listens. A purchase therefore has two steps: `openPurchase` until the
 * store's dialog is open, then `pay`.
 */
import { randomUUID } from 'node:crypto';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { journey } from './harness.ts';

/**
 * Matches the product `orvik_diamonds_60`, the only one that the store offers.
 */
const small = 60n;
const confirmed = 'Recarga confirmada. Diamantes adicionados à sua carteira.';

/** What a native app adds to the page for its store. The store lives outside the page and survives reloads. */
interface NativeAppPage {
  orvikHost: unknown;
  askStore: (method: string, args: { productId?: string; accountId?: string }) => Promise<unknown>;
  tellApp?: (purchases: unknown[]) => void;
}

/** A simulated app store on a phone. It has one customer, whichever account the app uses. */
class PhoneStore {
  /**
   * Never emptied, so each `tell` repeats all earlier purchases, and the back-end must recognize
   * those it has already credited.
   */
  private readonly paid: Array<{ status: 'restored'; token: string; accountId: string }> = [];
  /** The purchase that its dialog shows. */
  opened: { productId: string; accountId: string } | undefined;

  private constructor(private readonly page: Page) {}

  static async on(page: Page): Promise<PhoneStore> {
    const store = new PhoneStore(page);
    await page.exposeFunction('askStore', (method: string, args: PhoneStore['opened']) => store.respond(method, args));
    // Runs in the browser at each page load, before the app's own scripts, and can't use variables
    // of the test. The page is already open, so it needs the reload below to get the host.
    await page.addInitScript(() => {
      const page = window as unknown as NativeAppPage;
      page.orvikHost = {
        sellsThroughStore: true,
        invoke: async (channel: string, method: string, args: object) => {
          if (channel !== 'orvik/store') throw { code: 'unimplemented' };
          return page.askStore(method, args);
        },
        listen: (channel: string, listener: (event: object) => void) => {
          if (channel !== 'orvik/store') return () => {};
          page.tellApp = (purchases) => listener({ method: 'purchases', args: { purchases } });
          return () => delete page.tellApp;
        },
      };
    });
    await page.reload();
    return store;
  }

  private respond(method: string, args: PhoneStore['opened']): unknown {
    if (method === 'products') return [{ id: 'orvik_diamonds_60', price: 'R$ 4,90' }];
    // Only opens the dialog. The `true` returned to the app doesn't mean that anything was paid.
    if (method === 'buy') this.opened = args;
    // Not awaited: the purchases arrive through the listener, separately from the answer to this
    // call.
    if (method === 'restorePurchases') void this.tell();
    return true;
  }

  private tell(): Promise<void> {
    // Without a listener nothing happens, but the purchase stays in `paid` for the next
    // `restorePurchases`.
    return this.page.evaluate((paid) => (window as unknown as NativeAppPage).tellApp?.(paid), this.paid);
  }

  /** Completes the payment in the store. The app is only told if it is running. */
  async pay(): Promise<void> {
    const { productId, accountId } = this.opened!;
    this.opened = undefined;
    // The token names the buyer's account, whoever is signed in when it is sent. The random part
    // keeps two payments for the same product apart.
    const token = ['simulated-store', 'v1', 'paid', productId, accountId, randomUUID()].join(':');
    this.paid.push({ status: 'restored', token, accountId });
    await this.tell();
  }
}

journey('a purchase in the app store is credited once, to its buyer', async (world) => {
  const page = await world.member('rafael', '/carteira');
  const rafael = world.watchDiamonds('rafael');
  const sofia = world.watchDiamonds('sofia');
  await page.getByRole('button', { name: 'Recarregar' }).first().waitFor();
  const store = await PhoneStore.on(page);

  // The diamonds are credited, but the response is lost.
  await world.dev('/drop', { path: '/billing/verify', when: 'after' });
  await openPurchase(page, store);
  await store.pay();
  await has(rafael, small);
  await page.getByText('Não foi possível conectar ao Orvik.').waitFor();
  // Reports the same purchase again. If it were credited twice, the total at the end would be 240
  // instead of 180.
  await press(page, 'Verificar compras pendentes');
  await page.getByText(confirmed).waitFor();

  // The app is closed during the payment.
  await openPurchase(page, store);
  // An image on the same origin: the page remains, but no app runs in it to hear of the payment.
  await page.goto(`${world.address}/assets/orvik/icon-100.png`);
  await store.pay();
  await page.goto(`${world.address}/carteira`);
  await has(rafael, 2n * small);

  // Another user signs in before the payment is completed.
  await openPurchase(page, store);
  await page.goto(`${world.address}/perfil`);
  await press(page, 'Configurações');
  await press(page, 'Sair da conta');
  await press(page, 'Sair');
  await press(page, 'Entrar no Orvik');
  // The dialog has stayed open in the store through the sign-out, and still holds Rafael's
  // account.
  await store.pay();
  await page.getByLabel('E-mail', { exact: true }).fill('sofia@orvik.test');
  await page.getByLabel('Senha', { exact: true }).fill('orvik1234');
  await press(page, 'Entrar no Orvik');
  await page.getByRole('heading', { name: 'Acontecendo agora' }).waitFor();
  await has(rafael, 3n * small);
  await page.goto(`${world.address}/carteira`);
  await press(page, 'Recarregar');
  // `count` below doesn't wait, so the page must first have loaded its offers. Sofia must not see
  // a confirmation of Rafael's purchase.
  await page.getByRole('button', { name: /R\$ 4,90/ }).waitFor();
  expect([sofia(), rafael(), await page.getByText(confirmed).count()]).toEqual([0n, 3n * small, 0]);
});

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click();

async function openPurchase(page: Page, store: PhoneStore): Promise<void> {
  const pack = page.getByRole('button', { name: /R\$ 4,90/ }).first();
  const open = page.getByRole('button', { name: 'Recarregar', exact: true }).first();
  // The offer may be visible already or only after a click. `isVisible` answers at once, so one of
  // the two buttons must have appeared before it is asked.
  await pack.or(open).first().waitFor();
  if (!(await pack.isVisible())) await open.click();
  await pack.click();
  await press(page, 'Comprar · R$ 4,90');
  // The click returns before the app's call has reached the store, and `pay` would throw without
  // an opened purchase.
  await expect.poll(() => store.opened, { timeout: 20_000 }).toBeDefined();
}

const has = (person: () => bigint, amount: bigint) => expect.poll(person, { timeout: 20_000 }).toBe(amount);
