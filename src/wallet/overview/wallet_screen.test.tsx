import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { JsonMap } from '../../data/json.ts';
import { OrvikUser } from '../../people/orvik_user.ts';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { PendingRecharge } from '../recharge/pending_recharge.ts';
import { SharedWallet } from '../shared_wallet.ts';
import { WalletScreen } from './wallet_screen.tsx';

let root: Root;
afterEach(() => root.unmount());

function show(session: AppScopes['session'], onWallet = (_: JsonMap) => {}): PageNavigator {
  const navigator = new PageNavigator({
    generate: (name) => ({ name, render: () => <WalletScreen onWallet={onWallet} /> }),
  });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
  return navigator;
}

test("the previous user's balance is never shown, and the balance reloads when a page above the wallet closes", async () => {
  const responses: Array<(response: JsonMap) => void> = [];
  const backend = new FakeBackend().on('GET', '/wallet', () => new Promise((resolve) => responses.push(resolve)));
  const session = backend.session();
  const wallet = SharedWallet.of(session.api);
  void wallet.load('me');
  await expect.poll(() => responses.length).toBe(1);
  const navigator = show(session, (response) => wallet.sync(session.user!.id, response));
  await expect.poll(() => responses.length).toBe(2);
  responses[1]!({ wallet: { balance: '12480' } });
  await expect.element(page.getByText('12.480')).toBeVisible();
  expect(wallet.label('me')).toBe('12.480');

  void navigator.push({ render: () => 'over it', transition: 'none' });
  await expect.element(page.getByText('over it')).toBeVisible();
  navigator.pop();
  await expect.poll(() => responses.length).toBe(3);

  session.user = new OrvikUser({ ...session.user!, id: 'bia' });
  session.clearMessage();
  await expect.poll(() => responses.length).toBe(4);
  expect(page.getByText('12.480').query()).toBeNull();
  responses[2]!({ wallet: { balance: '12481' } });
  responses[3]!({ wallet: { balance: '7' } });
  await expect.element(page.getByText('7', { exact: true })).toBeVisible();
  expect(page.getByText('12.481').query()).toBeNull();
});

test('the country and phone number of a recharge survive many other pages, but not another user', async () => {
  await page.viewport(1100, 800);
  const gateways = [{ gateway: 'cashfree', method: 'upi', label: 'UPI' }];
  const availableMarkets = [{ country: 'IN', currency: 'INR' }];
  const backend = new FakeBackend()
    .on('GET', '/wallet', () => ({ wallet: {} }))
    .on('GET', '/recharge/catalog', () => ({ availableMarkets, gateways }));
  const session = backend.session();
  const navigator = show(session);
  await page.getByRole('button', { name: 'País' }).click();
  await page.getByRole('menuitem', { name: 'Índia' }).click();
  const country = page.getByText('Índia');
  await expect.element(country).toBeVisible();
  const phone = page.getByLabelText('Telefone para Cashfree');
  await phone.fill('+91 98765 43210');
  for (let i = 0; i < 8; i++) void navigator.push({ name: `/${i}`, transition: 'none', render: () => `page ${i}` });
  await expect.poll(() => country.query()).toBeNull();
  while (navigator.canPop) navigator.pop();
  await expect.element(country).toBeVisible();
  await expect.element(phone).toHaveValue('+91 98765 43210');
  session.user = new OrvikUser({ ...session.user!, id: 'bia' });
  session.clearMessage();
  await expect.poll(() => country.query()).toBeNull();
  await page.getByRole('button', { name: 'País' }).click();
  await page.getByRole('menuitem', { name: 'Índia' }).click();
  await expect.element(phone).toHaveValue('');
});

test('a package is no longer selected after its purchase was credited while other pages were open', async () => {
  await page.viewport(1100, 800);
  const offer = { id: 'small', revision: 1, baseDiamonds: '60', totalDiamonds: '60' };
  const packages = [{ ...offer, price: { amountMinor: '490', currency: 'BRL', country: 'BR', channel: 'web' } }];
  const backend = new FakeBackend()
    .on('GET', '/wallet', () => ({ wallet: {} }))
    .on('GET', '/recharge/catalog', () => ({ packages, simulationEnabled: true, paymentMethods: ['pix'] }))
    .on('GET', '/wallet/recharges', () => ({ orders: [] }))
    .on('POST', '/wallet/recharges', () => ({ order: { id: 'order', status: 'pending', totalDiamonds: '60' } }));
  const session = backend.session();
  const navigator = show(session);
  await page.getByRole('button', { name: /^Diamantes: 60/ }).click();
  await page.getByRole('button', { name: /^Revisar/ }).click();
  await page.getByRole('button', { name: 'Criar pedido de teste' }).click();
  const waiting = page.getByText('Aguardando confirmação');
  await expect.element(waiting).toBeVisible();
  for (let i = 0; i < 8; i++) void navigator.push({ name: `/${i}`, transition: 'none', render: () => `page ${i}` });
  await expect.poll(() => waiting.query()).toBeNull();
  const pending = new PendingRecharge(session.api.base, session.user!.id);
  await pending.delete((await pending.read())!);
  while (navigator.canPop) navigator.pop();
  await expect.element(page.getByRole('button', { name: /^Diamantes: 60/ })).toBeVisible();
  expect(page.getByRole('button', { name: /^Revisar/ }).query()).toBeNull();
});
