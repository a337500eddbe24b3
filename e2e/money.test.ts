/*
 * Checks that recharges, conversions and withdrawals change the balance once, even if requests are
 * delayed, dropped, garbled or answered with an error. A fault is set through the world just
 * before the request it should hit, the page is used as a member would, and the result is compared
 * with balances kept by the backend. The totals are cumulative within a journey, so later checks
 * count the purchases or conversions before them, too.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { journey } from './harness.ts';

/** Faults that can hit a request, and whether it takes effect anyway. */
const troubles: [hook: string, details: object, takesEffect: boolean][] = [
  ['/drop', { when: 'before' }, false],
  ['/drop', { when: 'after' }, true],
  ['/garble', {}, true],
  ['/fail', { status: 500 }, false],
];

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();

journey('a recharge is ordered once if the page is closed or two tabs request it', async (world) => {
  const page = await world.member('rafael', '/carteira');
  const post = { path: '/wallet/recharges', method: 'POST' };
  const bought = world.watchDiamonds('rafael');
  await openRecharge(page);

  // The page is closed while the request is in flight.
  await world.dev('/delay', { ...post, milliseconds: 2_000 });
  await choose(page);
  // The wait starts before the click, because a request sent earlier than that would be missed. It
  // is awaited before the reload, so the page goes away with the request already on its way.
  const sent = page.waitForRequest((request) => request.method() === 'POST' && request.url().endsWith(post.path));
  await press(page, 'Criar pedido de teste');
  await sent;
  await page.reload();
  await openRecharge(page);
  await arrives(page, () => bought() === 315n);

  // Two tabs confirm the same purchase before either gets a response.
  const other = await page.context().newPage();
  await other.goto('/carteira');
  await openRecharge(other);
  for (const tab of [page, other]) await choose(tab);
  // The delay keeps the first tab's request unanswered while the second tab sends its own.
  await world.dev('/delay', { ...post, milliseconds: 5_000 });
  await Promise.all([page, other].map((tab) => press(tab, 'Criar pedido de teste')));
  // Waits for at least 630 and not exactly 630, so that one recharge too many still ends the wait
  // and is then caught by the exact check.
  await Promise.all([page, other].map((tab) => arrives(tab, () => bought() >= 2n * 315n)));
  expect(bought()).toBe(2n * 315n);
});

journey('conversions and withdrawals happen once, whatever fails', async (world) => {
  const page = await world.member('ana', '/saques');
  const { id } = world.service.people.findByEmail('ana@orvik.test')!;
  const { coins, dollars } = world.service.wallets;
  const start = { coins: coins.balance(id), dollars: dollars.balance(id) };
  // The typed amount in millionths: 100.123456 × 1,000,000 = 100,123,456.
  const unit = 100_123_456n;
  const confirmConversion = async () => {
    await press(page, 'Revisar conversão');
    await press(page, 'Confirmar');
  };
  /** The message about the previous conversion may still be fading out. */
  const failure = page.getByRole('alert').filter({ hasNotText: 'Conversão concluída.' });
  const success = page.getByText('Quanto deseja sacar?');
  const typeConversion = async (tab = page) => {
    await press(tab, 'Converter');
    await tab.getByLabel('Quantidade de Orvik').fill('100,123456');
  };

  for (const [index, [hook, details, takesEffect]] of troubles.entries()) {
    await world.dev(hook, { path: '/wallet/convert', ...details });
    await typeConversion();
    await confirmConversion();
    // When the request had no effect, the same conversion is confirmed again without typing the
    // amount anew. In the other cases the page must find out by itself that it succeeded, so
    // nothing is pressed a second time.
    if (!takesEffect) {
      await failure.waitFor();
      await confirmConversion();
    }
    await success.waitFor();
    // The start balance is never renewed, so the first round expects one unit and the fourth
    // expects four.
    expect(start.coins - coins.balance(id)).toBe(unit * BigInt(index + 1));
  }

  // After a reload, a completed conversion stays completed, and a lost one works when it is requested again.
  for (const when of ['after', 'before']) {
    await world.dev('/drop', { path: '/wallet/convert', when });
    await typeConversion();
    await confirmConversion();
    // With 'after', the conversion is done and only its response is lost, so the page still gets
    // to the success. With 'before', nothing has happened and the failure shows, which leaves the
    // total at five units.
    await (when === 'after' ? success : failure).waitFor();
    await page.reload();
  }
  await typeConversion();
  // Another tab confirms the same conversion before either gets a response.
  const other = await page.context().newPage();
  await other.goto('/saques');
  await typeConversion(other);
  for (const tab of [page, other]) await press(tab, 'Revisar conversão');
  await world.dev('/delay', { path: '/wallet/convert', milliseconds: 5_000 });
  await Promise.all([page, other].map((tab) => press(tab, 'Confirmar')));
  for (const tab of [page, other]) await tab.getByText('Quanto deseja sacar?').waitFor();
  // Four units come from the troubles, one from the dropped response and one from the two tabs
  // together. If both tabs had converted, this would be seven.
  expect(start.coins - coins.balance(id)).toBe(unit * 6n);
  expect(dollars.balance(id) - start.dollars).toBe(unit * 6n);

  await page.getByLabel('Valor personalizado · USD').fill('9,99');
  await press(page, 'Continuar');
  await page.getByLabel('Nome do titular').fill('Ana Beatriz');
  await page.getByLabel('Chave Pix').fill('ana@orvik.test');
  await world.dev('/drop', { path: '/wallet/withdrawals', method: 'POST', when: 'after' });
  await press(page, 'Revisar saque');
  await press(page, 'Confirmar');
  await page.getByText('Em análise').waitFor();
  // Takes off the dollars gained by the six conversions, so that only the withdrawal is left.
  expect(dollars.text(dollars.balance(id) - start.dollars - unit * 6n)).toBe('-9.99');
});

/**
 * Leaves the recharge open with the simulated card selected. choose() continues from there to the
 * review and leaves the last button to the caller, so two tabs can both be ready before either one
 * orders.
 */
async function openRecharge(page: Page): Promise<void> {
  await press(page, 'Recarregar');
  await press(page, /^Forma de pagamento/);
  await page.getByRole('menuitem', { name: 'Simulado · Cartão' }).click();
}

async function choose(page: Page): Promise<void> {
  await press(page, /Total a receber: 315 /);
  await press(page, /^Revisar · /);
}

/** Presses the button that checks the recharge until it has arrived. */
async function arrives(page: Page, isThere: () => boolean): Promise<void> {
  const ask = page.getByRole('button', { name: 'Verificar minha recarga' });
  // One step of the polling. The button can vanish or be disabled between the check and the click,
  // so a failed click is ignored and the next step tries again. It is settled when the caller's
  // condition holds and the button is gone, as the diamonds may arrive before the page shows it.
  const settled = async () => {
    if (await ask.isEnabled({ timeout: 100 }).catch(() => false)) await ask.click({ timeout: 1_000 }).catch(() => {});
    return isThere() && !(await ask.isVisible());
  };
  await expect.poll(settled, { timeout: 30_000 }).toBe(true);
  await page.getByText('Recarga concluída').waitFor();
}
