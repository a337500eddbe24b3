import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { renderSnackBars } from '../../testing/snack_bars.ts';
import { SharedWallet } from '../shared_wallet.ts';
import { RechargeController } from './recharge_controller.ts';
import { pollRecharge } from './recharge_polling.ts';

afterEach(() => vi.useRealTimers());

test('a recharge that is paid after its panel was closed is reported once, and the header shows the new balance', async () => {
  let status = 'pending';
  const order = () => ({ id: 'order', status, gateway: 'stripe', totalDiamonds: '60' });
  const backend = new FakeBackend()
    .on('GET', '/recharge/catalog', () => ({
      packages: [
        { id: 'small', revision: 1, price: { amountMinor: '490', currency: 'BRL', country: 'BR', channel: 'web' } },
      ],
      gateways: [{ gateway: 'stripe', method: 'card' }],
    }))
    .on('GET', '/wallet', () => ({ wallet: { balance: status === 'credited' ? '60' : '0' } }))
    .on('GET', '/wallet/recharges', () => ({ orders: [order()] }))
    .on('POST', '/wallet/recharges', () => ({ order: order() }))
    .on('POST', '/web-payments/:id/check', () => ({ order: order() }));
  const { api } = backend.session();
  const userId = crypto.randomUUID();
  const setup = { channel: 'web', userId } as const;
  const panel = new RechargeController(api, setup);
  await panel.initialize();
  await panel.purchase(panel.packages[0]!);
  expect(panel.awaitingPayment).toBe(true);
  panel.dispose();
  renderSnackBars();

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const following = pollRecharge(api, userId);
  const waitFor = async (method: string, path: string) => {
    while (backend.sent(method, path).length === 0) {
      vi.advanceTimersByTime(1000);
      await new Promise((resolve) => requestAnimationFrame(resolve));
    }
  };
  await waitFor('POST', '/web-payments/:id/check');
  status = 'credited';
  await waitFor('GET', '/wallet');
  vi.useRealTimers();
  await following;
  await expect.element(page.getByRole('alert')).toHaveTextContent('Recarga confirmada.');
  await expect.poll(() => SharedWallet.of(api).label(userId)).toBe('60');
  const next = new RechargeController(api, setup);
  await next.initialize();
  expect(next.attempt).toBeUndefined();
  next.dispose();
});
