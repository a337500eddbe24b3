import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { OrvikLocale } from '../../i18n/locale.ts';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { WithdrawalsScreen } from './withdrawals_screen.tsx';

let root: Root;
afterEach(async () => {
  root.unmount();
  await OrvikLocale.instance.setPreference('pt-BR');
});

const settings = { enabled: true, pixEnabled: true, period: 'week', minimumCents: 100, maximumCents: '50000' };

function show(backend: FakeBackend): PageNavigator {
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => <WithdrawalsScreen /> }) });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session: backend.session({ id: 'me' }) } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
  return navigator;
}

test("the rules of withdrawals come from the back-end, and are shown in the user's language", async () => {
  await OrvikLocale.instance.setPreference('en');
  show(new FakeBackend().on('GET', '/wallet/withdrawals', () => ({ settings, canRequest: true })));
  await page.getByRole('button', { name: 'Withdraw', exact: true }).click();
  await expect.element(page.getByText('One request per week · up to US$ 500.00')).toBeVisible();
  await expect.element(page.getByText(/^Minimum US\$ 1\.00\./)).toBeVisible();
});

test('a completed conversion is reported, and appears in the history with its date', async () => {
  const conversions: object[] = [];
  const respond = () => ({ settings, wallet: { balance: '900' }, conversions });
  show(
    new FakeBackend().on('GET', '/wallet/withdrawals', respond).on('POST', '/wallet/convert', () => {
      conversions.push({ usd: '1', createdAt: '2026-03-09T12:00:00Z' });
      return respond();
    }),
  );
  await page.getByLabelText('Quantidade de Orvik').fill('100');
  await page.getByRole('button', { name: 'Revisar conversão' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Confirmar' }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Conversão concluída.');
  await page.getByText('Histórico').click();
  await expect.element(page.getByRole('listitem')).toHaveTextContent(/\+ US\$ 1\s*09\/03\/2026/);
});

test('the tab and typed amounts survive many other pages', async () => {
  const navigator = show(new FakeBackend().on('GET', '/wallet/withdrawals', () => ({ settings })));
  const visitOthers = async () => {
    for (let i = 0; i < 8; i++)
      void navigator.push({ name: `/${i}`, transition: 'none', render: () => <p>Page {i}</p> });
    await expect.element(page.getByText('Page 7')).toBeVisible();
    while (navigator.canPop) navigator.pop();
  };
  const history = page.getByRole('button', { name: 'Histórico' });
  await history.click();
  await visitOthers();
  await expect.element(history).toHaveAttribute('aria-pressed', 'true');
  await page.getByRole('button', { name: 'Converter' }).click();
  await page.getByLabelText('Quantidade de Orvik').fill('12,5');
  await visitOthers();
  await expect.element(page.getByLabelText('Quantidade de Orvik')).toHaveValue('12,5');
});
