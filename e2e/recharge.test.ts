/*
 * Buys diamonds in the wallet while requests or responses fail, and compares what was credited
 * with what was bought. `watchDiamonds` is called before the first purchase, and the function it
 * returns is read once at the end, so a second credit anywhere in between would change the sum.
 * The first test breaks the creation of the order, the second one the checks after a payment in
 * another tab.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { journey } from './harness.ts';

async function openRecharge(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Recarregar' }).click();
  await page.getByRole('button', { name: 'Forma de pagamento' }).waitFor();
}

async function buy(page: Page, method: string, price: string): Promise<void> {
  await page.getByRole('button', { name: 'Forma de pagamento' }).click();
  await page.getByRole('menuitem', { name: method }).click();
  await page.getByRole('button', { name: `Valor de referência: ${price}` }).click();
  await page.getByRole('button', { name: `Revisar · ${price}` }).click();
  // The label depends on the payment method. The double click is deliberate: two quick presses
  // must still lead to one credit.
  await page.getByRole('button', { name: /^(Criar pedido|Continuar para)/ }).dblclick();
}

journey('a recharge is credited once when its request fails', async (world) => {
  const ana = await world.member('ana', '/carteira');
  const bought = world.watchDiamonds('ana');
  const order = { path: '/wallet/recharges', method: 'POST' };
  const breaks: Array<[hook: string, fault: object]> = [
    ['/drop', { ...order, when: 'before' }],
    ['/drop', { ...order, when: 'after' }],
    ['/garble', order],
    ['/fail', { ...order, status: 500 }],
  ];
  const verify = ana.getByRole('button', { name: 'Verificar minha recarga' });
  const done = ana.getByText('Recarga concluída');
  for (const [hook, fault] of breaks) {
    await openRecharge(ana);
    // Set up after the sheet is open and before `buy`, whose last click sends the order.
    await world.dev(hook, fault);
    await buy(ana, 'Simulado · Cartão', 'R$ 4,90');
    await ana.getByText('Toque em verificar').waitFor();
    await ana.reload();
    await openRecharge(ana);
    // After a reload the recharge may already be complete or still need a check. `isVisible`
    // doesn't wait, so one of the two has to be on screen before it is asked.
    await verify.or(done).first().waitFor();
    if (!(await done.isVisible())) await verify.click();
    await done.waitFor();
    await ana.reload();
  }
  // Four faults with one purchase of 60 diamonds each make 240.
  expect(bought()).toBe(60n * BigInt(breaks.length));
});

journey('a payment on a provider’s page is credited once and shown in every tab', async (world) => {
  const ana = await world.member('ana', '/carteira');
  const bought = world.watchDiamonds('ana');
  await openRecharge(ana);
  await buy(ana, 'Cartão · Caixa de testes', 'R$ 44,90');

  const other = await ana.context().newPage();
  await other.goto('/carteira');
  await openRecharge(other);
  await other.getByText('Aguardando confirmação').waitFor();

  // Listens only after the second wallet tab exists, otherwise that tab would be taken for the
  // payment page.
  const opened = ana.context().waitForEvent('page');
  await ana.getByRole('button', { name: 'Abrir pagamento seguro' }).click();
  const gateway = await opened;
  // The responses to the first checks are lost.
  await world.dev('/drop', { path: '/web-payments/:id/check', when: 'after', times: 2 });
  await gateway.getByRole('button', { name: 'Pagar R$ 44,90' }).click();
  for (const tab of [ana, other]) await tab.getByText('Recarga concluída').waitFor();
  expect(bought()).toBe(730n);
});
