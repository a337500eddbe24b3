/*
 * Runs the statement in a real browser page against a fake backend. `showDetails` mounts a
 * navigator, opens the statement over a plain page and clicks the single entry; both tests go on
 * from the open dialog. They share `root`, which is unmounted after each test.
 */
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { OrvikUser } from '../../people/orvik_user.ts';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { Drafts } from '../../session/drafts.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { openStatement } from './statement_screen.tsx';

let root: Root;
afterEach(() => {
  // Unmounting empties the container, so texts from one test can't satisfy the queries of the
  // next.
  root.unmount();
  sessionStorage.clear();
});

/**
 * An amount has eight decimal places: "-300000000" is shown as −3 USD and "200000000" as 2 USD.
 * The time is built from local parts, so the row says 09:05 in every time zone. There is no
 * balance from before, and `related_id` equals `reference`; the first test depends on both.
 */
const withdrawal = {
  key: 'usd:17',
  label: 'Saque solicitado',
  at: new Date(2026, 0, 7, 9, 5).toISOString(),
  status: 'reviewing',
  amount: '-300000000',
  currency: 'usd',
  after: '200000000',
  reference: 'r-1',
  related_id: 'r-1',
};

/** Opens the statement over a page, and in it the details of a withdrawal. */
async function showDetails() {
  const backend = new FakeBackend().on('GET', '/wallet/statement', () => ({ entries: [withdrawal], next: null }));
  const session = backend.session();
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => 'the wallet' }) });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session, drafts: new Drafts(session) } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
  openStatement(navigator, 'all');
  // The row's accessible name joins label, time, status and amount, so this click also checks
  // their formatting. The minus is U+2212, not a hyphen.
  await page.getByRole('button', { name: 'Saque solicitado 07/01/2026 09:05 • Em análise \u22123 USD' }).click();
  return { session, details: page.getByRole('dialog') };
}

test('the details of a movement are shown, and a question to support contains its reference', async () => {
  const { details } = await showDetails();
  for (const text of ['Saldo anterior: Não registrado', 'Saldo após: 2 USD', 'Referência: r-1']) {
    await expect.element(details.getByText(text)).toBeVisible();
  }
  await expect.element(details.getByText(/^Saldo histórico não registrado/)).toBeVisible();
  // The related operation is the entry's own reference here, so no line of its own is expected.
  expect(details.getByText(/Operação relacionada/).query()).toBeNull();

  await details.getByRole('button', { name: 'Pedir ajuda' }).click();
  await expect
    .element(page.getByLabelText('Como podemos ajudar?'))
    .toHaveValue('Referência do extrato: usd:17\n\nDescreva o que aconteceu: ');
});

test('nothing of a statement is visible for the next user', async () => {
  const { session } = await showDetails();
  await expect.element(page.getByText('Referência: r-1')).toBeVisible();
  session.user = new OrvikUser({ ...session.user!, id: 'bia' });
  // The text is read right after this, without retrying, so React must have rendered for the new
  // user by then. `flushSync` forces that.
  flushSync(() => session.clearMessage());
  expect(document.body.textContent).not.toMatch(/Saque|USD/);
});
