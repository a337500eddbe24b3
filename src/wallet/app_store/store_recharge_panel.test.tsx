/*
 * Renders the recharge panel in a browser with a real StoreBilling on top of a fake back-end and
 * store. One test walks through selecting, paying, checking, refreshing and reopening, so each
 * step starts from the state that the previous one left. The billing outlives the panel, which is
 * what makes the reopening step meaningful.
 */
import { ThemeProvider } from '@mui/material/styles';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { JsonMap } from '../../data/json.ts';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { FakeStore } from '../../testing/fake_store.ts';
import { memoryStore } from '../../testing/memory_store.ts';
import { orvikTheme } from '../../theme.ts';
import { ValueNotifier } from '../../toolkit/notifier.ts';
import { PurchaseBuyers } from './purchase_buyers.ts';
import { StoreBilling } from './store_billing.ts';
import { StoreRechargePanel } from './store_recharge_panel.tsx';

const small = { productId: 'small', revision: 1, baseDiamonds: '60', bonusDiamonds: '0', totalDiamonds: '60' };
const large = { productId: 'large', revision: 1, baseDiamonds: '300', bonusDiamonds: '15', totalDiamonds: '315' };

const store = new FakeStore();
let packages: JsonMap[];
let billing: StoreBilling;
let root: Root;

// The catalog handler reads `packages` at each request, so a test changes the offer by assigning
// the variable and refreshing.
beforeEach(() => {
  packages = [small, large];
  const session = new FakeBackend()
    .on('GET', '/billing/catalog', () => ({ ready: true, packages }))
    .on('POST', '/billing/intents', () => ({ intentId: 'intent' }))
    .on('POST', '/billing/verify', () => ({ status: 'credited', finalized: true }))
    .session();
  billing = new StoreBilling(session, store, new PurchaseBuyers(memoryStore()));
  root = createRoot(document.body.appendChild(document.createElement('div')));
});
afterEach(() => {
  root.unmount();
  billing.dispose();
  document.body.replaceChildren();
});

/**
 * The scope holds just what the panel reads, hence the cast. Its `subscribe` does nothing because
 * the billing is never replaced during the test.
 */
function show(onCredited: () => void): void {
  const member = new ValueNotifier({ store: { billing, subscribe: () => () => {} } });
  root.render(
    <AppScope value={{ member } as unknown as AppScopes}>
      <ThemeProvider theme={orvikTheme}>
        <StoreRechargePanel onCredited={onCredited} />
      </ThemeProvider>
    </AppScope>,
  );
}

const button = (name: string | RegExp) => page.getByRole('button', { name });

test('only one package can be bought at a time, and `onCredited` is called for its diamonds', async () => {
  const onCredited = vi.fn();
  show(onCredited);
  await expect.element(button('Selecione um pacote')).toBeDisabled();
  await button(/R\$ 4,90/).click();
  await button('Comprar · R$ 4,90').click();
  // The lock covers the whole purchase, from the click until the back-end has credited it, and the
  // other package's card too.
  await expect.element(button('Aguardando a loja…')).toBeDisabled();
  await expect.element(button(/R\$ 19,90/)).toBeDisabled();
  // The payment page opens only after the intent has been requested and its buyer stored, so `pay`
  // has to wait for it.
  await expect.poll(() => store.opened.length).toBe(1);
  store.pay();
  await expect.element(button('Comprar · R$ 4,90')).toBeEnabled();
  expect(onCredited).toHaveBeenCalledTimes(1);

  // The outcome of the purchase stays visible although the check reloads the packages.
  store.owned.length = 0;
  // With the store's list emptied, the check finds no purchase to report, so a message still
  // visible afterwards comes from the earlier credit.
  await button('Verificar compras pendentes').click();
  await expect.element(button('Atualizar pacotes')).toBeEnabled();
  await expect.element(page.getByText('Recarga confirmada. Diamantes adicionados à sua carteira.')).toBeVisible();

  // The panel still remembers the id "small", but no package has it any more, so nothing counts as
  // selected.
  packages = [large];
  await button('Atualizar pacotes').click();
  await expect.element(button('Selecione um pacote')).toBeDisabled();

  // Unmounts the panel but keeps the billing, whose `creditedCount` is already 1. The new panel
  // must take 1 as its starting point and not as news.
  root.render(null);
  const later = vi.fn();
  show(later);
  await expect.element(button(/R\$ 19,90/)).toBeEnabled();
  expect(later, 'earlier credits are not reported again').not.toHaveBeenCalled();
});
