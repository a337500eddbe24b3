/*
 * Buys the same plan for one member while its request is dropped, or refused with status 429, and
 * then while a second device has the purchase open. Every round of the loop sets the SVIP level
 * back to 0 so that the plan can be bought again, but the diamonds spent keep adding up, so the
 * totals count the charges of the whole journey.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { desktop, journey } from './harness.ts';

/**
 * The double click makes every purchase made through here also a test that two quick presses
 * charge once.
 */
async function buy(page: Page): Promise<void> {
  await page.getByTestId('svip-plan-daily').getByRole('button', { name: 'Escolher plano' }).click();
  await page.getByRole('button', { name: 'Confirmar compra' }).dblclick();
}

journey('an SVIP plan is charged once when its request fails, across tabs and devices', async (world) => {
  const ana = await world.member('ana', '/svip');
  const person = world.service.people.findByEmail('ana@orvik.test')!.id;
  const received = world.watchDiamonds('ana');
  const order = { path: '/svip/plan-purchases', method: 'POST' };
  const breaks: Array<[hook: string, fault: object]> = [
    ['/drop', { ...order, when: 'before' }],
    ['/drop', { ...order, when: 'after' }],
    ['/fail', { ...order, status: 429 }],
  ];
  const waiting = ana.getByText('Há uma compra aguardando confirmação');
  for (const [hook, fault] of breaks) {
    await world.dev(hook, fault);
    await buy(ana);
    await waiting.waitFor();
    // The unconfirmed purchase must outlast the reload, because the button that checks it is
    // pressed only afterwards.
    await ana.reload();
    await waiting.waitFor();
    await ana.getByRole('button', { name: 'Verificar compra' }).click();
    await ana.getByRole('status').getByText('Compra confirmada').waitFor();
    await ana.getByText('Seu plano Diário').waitFor();
    await world.dev('/svip', { person, level: 0 });
    await ana.getByRole('button', { name: 'Atualizar' }).click();
  }
  const price = 390n;
  // Three rounds at 390 diamonds give -1170n. A second charge in a round would make it lower.
  expect(received()).toBe(-price * BigInt(breaks.length));

  // Another device has opened the page before the purchase.
  const computer = await world.member('ana', '/svip', desktop);
  const choose = computer.getByTestId('svip-plan-daily').getByRole('button', { name: 'Escolher plano' });
  await choose.click();
  await computer.getByRole('button', { name: 'Confirmar compra' }).waitFor();
  await buy(ana);
  await ana.getByText('Compra confirmada').waitFor();
  await computer.getByRole('button', { name: 'Confirmar compra' }).click();
  await computer.getByText('Você já tem um plano SVIP ativo.').waitFor();
  expect(received()).toBe(-price * BigInt(breaks.length + 1));
});
