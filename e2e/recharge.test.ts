import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { journey } from './harness.ts';

/** From the gifts of a live to the diamonds. */
async function openRecharge(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Presente', exact: true }).click();
  await page.getByRole('button', { name: 'Recarregar' }).click();
  await page.getByRole('heading', { name: 'Recarregar' }).waitFor();
}

async function payWith(page: Page, method: string): Promise<void> {
  await page.getByRole('button', { name: 'Forma de pagamento' }).click();
  await page.getByRole('menuitem', { name: method }).click();
}

async function confirmPackage(page: Page, price: string): Promise<void> {
  await page.getByRole('button', { name: `Valor de referência: ${price}` }).click();
  await page.getByRole('button', { name: `Revisar · ${price}` }).click();
  await page.getByRole('button', { name: /^(Criar pedido|Continuar para)/ }).dblclick();
}

journey('diamonds whose order breaks on its way are charged and credited once', async (world) => {
  const ana = await world.member('ana', '/perfil');
  const { people, wallets } = world.service;
  const anaId = people.withEmail('ana@orvik.test')!.id;
  await ana.goto('/');
  await ana.getByRole('link', { name: /Isabela/ }).click();
  const before = wallets.diamonds.balance(anaId);
  const order = { path: '/wallet/recharges', method: 'POST' };
  const breaks: Array<[hook: string, fault: object]> = [
    ['/drop', { ...order, when: 'before' }],
    ['/drop', { ...order, when: 'after' }],
    ['/garble', order],
    ['/fail', { ...order, status: 500 }],
  ];
  for (const [hook, fault] of breaks) {
    await openRecharge(ana);
    await payWith(ana, 'Simulado · Cartão');
    await world.dev(hook, fault);
    await confirmPackage(ana, 'R$ 4,90');
    await ana.getByText('Toque em verificar').waitFor();
    await ana.reload();
    await openRecharge(ana);
    const verify = ana.getByRole('button', { name: 'Verificar minha recarga' });
    const done = ana.getByText('Recarga concluída');
    await verify.or(done).first().waitFor();
    if (!(await done.isVisible())) await verify.click();
    await done.waitFor();
  }
  expect(wallets.diamonds.balance(anaId) - before).toBe(60n * BigInt(breaks.length));
});
