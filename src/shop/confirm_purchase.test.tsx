/*
 * Plays a purchase that fails for lack of diamonds through the real dialogs in a browser, with a
 * fake backend behind them. The balance lives in a variable that the wallet handler reads and the
 * recharge handler raises, so the dialogs see each change only after a refresh.
 */
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AppScope, type AppScopes } from '../scopes.tsx';
import { FakeBackend } from '../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { SharedWallet } from '../wallet/shared_wallet.ts';
import { confirmPurchase } from './confirm_purchase.tsx';
import { Funds } from './funds.ts';

let root: Root;
// Removes the dialogs and panels of a test from the page, so that later queries don't find them.
afterEach(() => root.unmount());

const button = (name: string | RegExp) => page.getByRole('button', { name });

test('a user without enough diamonds is led to recharge, and returns to the page as soon as there are enough', async () => {
  // Read anew on each wallet request, so assigning to it changes what the next refresh brings.
  let balance = 500;
  const packages = [60, 300].map((diamonds) => ({
    id: `${diamonds}`,
    revision: 1,
    baseDiamonds: `${diamonds}`,
    totalDiamonds: `${diamonds}`,
    price: { amountMinor: `${diamonds}`, currency: 'BRL', country: 'BR', channel: 'web' },
  }));
  const backend = new FakeBackend()
    .on('GET', '/wallet', () => ({ wallet: { balance: `${balance}` } }))
    .on('GET', '/recharge/catalog', () => ({ packages, simulationEnabled: true, paymentMethods: ['card'] }))
    .on('GET', '/wallet/recharges', () => ({ orders: [] }))
    .on('POST', '/wallet/recharges', ({ body }) => {
      // The id of a package is also its number of diamonds, so it can be added directly.
      balance += Number(body!.packageId);
      return { order: { id: `order-${balance}`, status: 'credited' } };
    });
  const session = backend.session({ id: 'lacking' });
  const navigator = new PageNavigator({ generate: (name) => ({ name, transition: 'none', render: () => 'the shop' }) });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
  await SharedWallet.of(session.api).load('lacking');
  // The diamonds were spent elsewhere, but the page still shows the old balance.
  balance = 100;
  // With the cached 500, nothing seems to be missing from 400, so the dialog refreshes. It then
  // learns of the 100 and reports 300 missing.
  const want = () => confirmPurchase(navigator, new Funds(session, 400n), () => ({ title: 'Moldura?', text: 'Leão' }));
  // Not awaited yet: it settles only after the recharge panel has closed.
  const first = want();
  await expect.element(page.getByText('Faltam 300 diamantes.')).toBeVisible();
  expect(button('Confirmar').query()).toBeNull();
  await button('Recarregar').click();
  // The first recharge gives 160, which is still too little, so the panel must stay open for the
  // second. That one gives 460 and closes it.
  for (const diamonds of [60, 300]) {
    await button(new RegExp(`^Diamantes: ${diamonds}\\b`)).click();
    await button(/^Revisar/).click();
    await button('Criar pedido de teste').click();
    await expect.poll(() => balance).toBe(diamonds === 60 ? 160 : 460);
  }
  // Recharging isn't consent, so the purchase has to be started again.
  expect(await first).toBe(false);
  const second = want();
  await button('Confirmar').click();
  expect(await second).toBe(true);
});
