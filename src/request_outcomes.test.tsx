import { createElement, type ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { JsonMap } from './data/json.ts';
import { secureStore } from './device/secure_store.ts';
import { FramesScreen } from './frames/frames_screen.tsx';
import { LiveGift } from './gifts/live_gift.ts';
import { checkGiftOutcome, UnconfirmedLiveGifts } from './live/gifts/unconfirmed_live_gifts.ts';
import { ContentSheet } from './my_content/my_content_sheet.tsx';
import { AppScope, type AppScopes } from './scopes.tsx';
import { onSignIn } from './session/on_sign_in.ts';
import { markShownOnPage } from './session/outcome_snack_bar.ts';
import type { SessionController } from './session/session_controller.ts';
import { CosmeticShop } from './shop/cosmetic_shop.ts';
import { pollPurchases } from './shop/purchase_polling.ts';
import { FakeBackend } from './testing/fake_backend.ts';
import { memoryStore } from './testing/memory_store.ts';
import { NavigatorView, PageNavigator } from './toolkit/navigator.tsx';
import { showSnackBar } from './toolkit/snack_bar.tsx';
import { RechargeController } from './wallet/recharge/recharge_controller.ts';
import { pollRecharge } from './wallet/recharge/recharge_polling.ts';
import { AccessApproval } from './wallet/recharge_portal_access/access_approval.ts';
import { Payouts } from './wallet/withdrawals/payouts.ts';

vi.mock('./toolkit/snack_bar.tsx', { spy: true });

let backend: FakeBackend;
let conversions: JsonMap[];
const earnings = () => ({ settings: { enabled: true }, wallet: { balance: '1000' }, conversions });

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  const device = memoryStore();
  vi.spyOn(secureStore, 'read').mockImplementation(device.read);
  vi.spyOn(secureStore, 'write').mockImplementation(device.write);
  vi.spyOn(secureStore, 'delete').mockImplementation(device.delete);
  conversions = [];
  backend = new FakeBackend()
    .on('GET', '/wallet', () => ({}))
    .on('GET', '/wallet/withdrawals', earnings)
    .on('GET', '/wallet/recharges', () => ({ orders: [] }));
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.mocked(showSnackBar).mockClear();
  document.body.replaceChildren();
});

const told = () => vi.mocked(showSnackBar).mock.calls.map(([text]) => text);

async function pass(seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second++) {
    vi.advanceTimersByTime(1000);
    // Locks and responses don't use the fake timers.
    await new Promise((resolve) => requestAnimationFrame(resolve));
  }
}

/** Starts the app again, as after a reload or in another tab. */
function start(): SessionController {
  const session = backend.session();
  onSignIn(session, pollRecharge);
  onSignIn(session, pollPurchases);
  return session;
}

async function openPayouts(session: SessionController): Promise<Payouts> {
  const payouts = new Payouts(session);
  payouts.start();
  await expect.poll(() => payouts.busy).toBe(false);
  return payouts;
}

async function convert(payouts: Payouts): Promise<void> {
  payouts.edit('coins', '100');
  await payouts.submit('conversion', async () => true);
}

async function recharge({ api }: SessionController): Promise<void> {
  const price = { amountMinor: '490', currency: 'BRL', country: 'BR', channel: 'web' };
  backend.on('GET', '/recharge/catalog', () => ({
    packages: [{ id: 'small', revision: 1, price }],
    gateways: [{ gateway: 'stripe', method: 'card' }],
  }));
  const panel = new RechargeController(api, { channel: 'web', userId: 'me' });
  await panel.initialize();
  await panel.purchase(panel.packages[0]!);
  panel.dispose();
}

// Each outcome must reach the user exactly once, in a snack bar if its page is closed.
const cases: Array<{ what: string; told: string[]; happens: () => Promise<void> }> = [
  {
    what: 'a refused payout is reported, and the fields stay enabled when the page is opened again',
    told: ['Conversões: Carteira congelada.'],
    async happens() {
      backend.on('POST', '/wallet/convert', () => {
        throw backend.refuse(409, 'WALLET_FROZEN', 'Carteira congelada.');
      });
      const session = start();
      const left = await openPayouts(session);
      await convert(left);
      left.dispose();
      const payouts = await openPayouts(session);
      const busy = vi.fn();
      payouts.subscribe(() => payouts.busy && busy());
      await pass(70);
      expect(busy).not.toHaveBeenCalled();
    },
  },
  {
    what: 'the outcome of a gift is not shown to the next user',
    told: [],
    async happens() {
      const response = Promise.withResolvers<object>();
      backend.on('POST', '/lives/:id/gifts', () => response.promise);
      const { api } = start();
      const gift = new LiveGift({ id: 'rose' });
      const attempt = { gift, quantity: 1, targetRoomId: 'live', idempotencyKey: 'key', source: 'wallet' } as const;
      const asked = checkGiftOutcome(api, new UnconfirmedLiveGifts(api.base, 'me'), 'live', attempt);
      await api.clearSession();
      response.resolve({});
      await asked;
    },
  },
  {
    what: 'a recharge that never arrived is reported once, not at every start',
    told: ['Há uma recarga aguardando confirmação. Verifique o resultado antes de escolher outro pacote.'],
    async happens() {
      backend.on('POST', '/wallet/recharges', () => {
        throw backend.offline();
      });
      await recharge(start());
      for (let starts = 0; starts < 3; starts++) {
        await pass(70);
        start();
      }
      await pass(70);
    },
  },
  {
    what: 'a purchase that is repeated after a reload is reported once',
    told: ['Balão adicionado à sua coleção.'],
    async happens() {
      const dragon = { id: 'golden-dragon', enabled: true, owned: false };
      const buy = async (session: SessionController) => {
        const shop = new CosmeticShop(session, 'bubbles');
        const hide = markShownOnPage(shop);
        await shop.load();
        await shop.purchase(shop.items![0]!);
        hide();
      };
      backend
        .on('GET', '/bubbles', () => ({ items: [dragon] }))
        .on('POST', '/bubbles/:id/purchase', () => {
          throw backend.offline();
        });
      await buy(start());
      backend.on('POST', '/bubbles/:id/purchase', () => {
        dragon.owned = true;
        return { items: [dragon] };
      });
      const reloaded = start();
      await pass(1);
      await buy(reloaded);
      await pass(20);
    },
  },
  {
    what: 'a payout that took effect without a response is reported once after a reload',
    told: ['Conversão concluída.'],
    async happens() {
      backend.on('POST', '/wallet/convert', () => {
        throw backend.offline();
      });
      const session = start();
      const payouts = await openPayouts(session);
      const hide = markShownOnPage(payouts);
      await convert(payouts);
      payouts.dispose();
      hide();
      conversions = [{ id: 'late', usd: '1' }];
      await openPayouts(start());
      await pass(20);
    },
  },
  {
    what: 'a payout that is repeated after a reload is reported once',
    told: ['Conversão concluída.'],
    async happens() {
      backend.on('POST', '/wallet/convert', () => {
        throw backend.offline();
      });
      const left = await openPayouts(start());
      const hide = markShownOnPage(left);
      await convert(left);
      left.dispose();
      hide();
      const payouts = await openPayouts(start());
      backend.on('POST', '/wallet/convert', () => {
        conversions = [{ id: 'new', usd: '1' }];
        return earnings();
      });
      await convert(payouts);
      await pass(20);
    },
  },
  {
    what: 'a payout that ends after its page was left is reported once, although the page is opened again',
    told: ['Conversão concluída.'],
    async happens() {
      const response = Promise.withResolvers<void>();
      backend.on('POST', '/wallet/convert', async () => {
        await response.promise;
        conversions = [{ id: 'new', usd: '1' }];
        return earnings();
      });
      const session = start();
      const left = await openPayouts(session);
      const converting = convert(left);
      await expect.poll(() => backend.sent('POST', '/wallet/convert')).toHaveLength(1);
      left.dispose();
      response.resolve();
      await converting;
      await openPayouts(session);
      await pass(20);
    },
  },
  {
    what: 'a failed approval of Orvik Pay is reported after its page was left',
    told: ['Autorizar acesso: Este código expirou.'],
    async happens() {
      const response = Promise.withResolvers<void>();
      backend
        .on('POST', '/pay/access/inspect', () => ({}))
        .on('POST', '/pay/access/approve', async () => {
          await response.promise;
          throw backend.refuse(410, 'PAY_ACCESS_EXPIRED', 'Este código expirou.');
        });
      const scanner = { failure: undefined, onCodes: undefined, start: async () => {}, stop() {} };
      const approval = new AccessApproval(start().api, scanner, { ask: async () => true, approved() {} });
      const scan = approval.scan('orvik-pay:v1:abc');
      await expect.poll(() => backend.sent('POST', '/pay/access/approve')).toHaveLength(1);
      approval.dispose();
      response.resolve();
      await scan;
    },
  },
  {
    what: 'a refused frame is reported although the user has switched to the bubbles',
    told: ['Sakura: A oferta mudou.'],
    async happens() {
      const response = Promise.withResolvers<void>();
      backend
        .on('GET', '/frames', () => ({ items: [{ id: 'sakura', name: 'Sakura', source: 'shop', price: '0' }] }))
        .on('GET', '/users/frames', () => ({ frames: { me: null } }))
        .on('GET', '/bubbles', () => ({ items: [] }))
        .on('POST', '/frames/:id/purchase', async () => {
          await response.promise;
          throw backend.refuse(409, 'FRAME_OFFER_CHANGED', 'A oferta mudou.');
        });
      vi.useRealTimers();
      show(start(), <FramesScreen />);
      await page.getByText('Loja').click();
      await page.getByText('Sakura').first().click();
      await page.getByRole('button', { name: 'Resgatar' }).click();
      await page.getByRole('button', { name: 'Confirmar' }).click();
      await expect.poll(() => backend.sent('POST', '/frames/:id/purchase')).toHaveLength(1);
      await page.getByRole('button', { name: 'Fechar' }).click();
      await page.getByText('Balões', { exact: true }).click();
      response.resolve();
      await expect.poll(told).not.toEqual([]);
    },
  },
  {
    what: 'a frame that could not be put on is reported although the user has switched to the gifts',
    told: ['Não foi possível aplicar. Atualize e tente novamente.'],
    async happens() {
      const response = Promise.withResolvers<void>();
      backend
        .on('GET', '/frames', () => ({ items: [{ id: 'sakura', name: 'Sakura', owned: true }] }))
        .on('GET', '/svip', () => ({}))
        .on('GET', '/bubbles', () => ({}))
        .on('GET', '/entries', () => ({}))
        .on('POST', '/frames/:id/equip', async () => {
          await response.promise;
          throw backend.refuse(409);
        });
      vi.useRealTimers();
      show(start(), <ContentSheet gifts="" backLabel="Voltar" onBack={() => {}} onClose={() => {}} />);
      await page.getByRole('button', { name: 'Usar: Sakura' }).click();
      await page.getByText('Presentes').click();
      response.resolve();
      await expect.poll(told).not.toEqual([]);
    },
  },
];
for (const { what, told: expected, happens } of cases) {
  test(what, async () => {
    await happens();
    expect(told()).toEqual(expected);
  });
}

function show(session: SessionController, content: ReactNode): void {
  const navigator = new PageNavigator({ generate: (name) => ({ name, transition: 'none', render: () => content }) });
  const view = createElement(NavigatorView, { navigator, renderFailure: () => 'broken' });
  createRoot(document.body.appendChild(document.createElement('div'))).render(
    <AppScope value={{ session } as AppScopes}>{view}</AppScope>,
  );
}
