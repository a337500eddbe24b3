import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { Drafts } from '../../session/drafts.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { StatementScreen } from './statement_screen.tsx';

let root: Root;
afterEach(() => {
  root.unmount();
  sessionStorage.clear();
});

test('a movement tells what is known of it, and a question to support names it', async () => {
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
  const backend = new FakeBackend().on('GET', '/wallet/statement', () => ({ entries: [withdrawal], next: null }));
  const session = backend.session();
  const navigator = new PageNavigator({
    generate: (name) => ({ name, render: () => <StatementScreen currency="all" /> }),
  });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session, drafts: new Drafts(session) } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
  await page.getByRole('button', { name: 'Saque solicitado 07/01/2026 09:05 • Em análise \u22123 USD' }).click();
  const details = page.getByRole('dialog');
  for (const text of ['Saldo anterior: Não registrado', 'Saldo após: 2 USD', 'Referência: r-1']) {
    await expect.element(details.getByText(text)).toBeVisible();
  }
  await expect.element(details.getByText(/^Saldo histórico não registrado/)).toBeVisible();
  expect(details.getByText(/Operação relacionada/).query()).toBeNull();

  await details.getByRole('button', { name: 'Pedir ajuda' }).click();
  await expect
    .element(page.getByLabelText('Como podemos ajudar?'))
    .toHaveValue('Referência do extrato: usd:17\n\nDescreva o que aconteceu: ');
});
