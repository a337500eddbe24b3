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

test('the rules of a withdrawal are those of the service, in the language of the person', async () => {
  await OrvikLocale.instance.setPreference('en');
  const settings = { enabled: true, pixEnabled: true, period: 'week', minimumCents: 100, maximumCents: '50000' };
  const backend = new FakeBackend().on('GET', '/wallet/withdrawals', () => ({ settings, canRequest: true }));
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => <WithdrawalsScreen /> }) });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session: backend.session() } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
  await page.getByRole('button', { name: 'Withdraw', exact: true }).click();
  await expect.element(page.getByText('One request per week · up to US$ 500.00')).toBeVisible();
  await expect.element(page.getByText(/^Minimum US\$ 1\.00\./)).toBeVisible();
});
