import { ThemeProvider } from '@mui/material/styles';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { orvikTheme } from '../../theme.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { Drafts } from '../drafts.ts';
import { LegalController } from '../legal/legal_controller.ts';
import { SessionController } from '../session_controller.ts';
import { AuthScreen } from './auth_screen.tsx';

let root: Root;
afterEach(() => root.unmount());

async function show(backend: FakeBackend, demo: object = {}): Promise<SessionController> {
  backend
    .on('GET', '/access/status', () => ({}))
    .on('GET', '/auth/options', () => ({ passwordEnabled: true, registrationEnabled: true, guestEnabled: true }))
    .on('GET', '/demo/options', () => demo)
    .on('GET', '/auth/me', () => {
      throw backend.refuse(401);
    });
  const session = new SessionController(backend.api());
  await session.restore();
  const scopes = { session, legal: new LegalController(session), drafts: new Drafts(session) } as AppScopes;
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => <AuthScreen /> }) });
  const place = document.body.appendChild(document.createElement('div'));
  place.style.height = '844px';
  root = createRoot(place);
  root.render(
    <AppScope value={scopes}>
      <ThemeProvider theme={orvikTheme}>
        <NavigatorView navigator={navigator} renderFailure={() => null} />
      </ThemeProvider>
    </AppScope>,
  );
  return session;
}

test('Enter submits the form; after an error the form keeps its content', async () => {
  const backend = new FakeBackend();
  backend.on('POST', '/auth/login', () => {
    throw backend.refuse(403, 'WRONG', 'E-mail ou senha não conferem.');
  });
  await show(backend);
  const email = page.getByLabelText('E-mail');
  const password = page.getByRole('textbox', { name: 'Senha' }).or(page.getByLabelText('Senha', { exact: true }));
  await email.fill('ana@example.com');
  await userEvent.keyboard('{Enter}');
  await expect.element(password).toHaveFocus();
  const tooShort = page.getByText('A senha precisa ter pelo menos 8 caracteres.');
  expect(tooShort.query()).toBeNull();
  await userEvent.keyboard('{Enter}');
  await expect.element(tooShort).toBeVisible();
  await expect.element(password).toHaveFocus();

  await password.fill('segredo-123');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('E-mail ou senha não conferem.');
  await expect.element(email).toHaveValue('ana@example.com');
  await expect.element(password).toHaveValue('segredo-123');
});

test('every form has the fields that password managers need', async () => {
  await show(new FakeBackend());
  const fields = () =>
    [...document.querySelectorAll('form input')].map((field) => field.getAttribute('autocomplete')).join(' ');
  await vi.waitFor(() => expect(fields()).toBe('username current-password'));
  await page.getByRole('button', { name: 'Criar conta' }).click();
  await vi.waitFor(() => expect(fields()).toBe('username new-password'));
});

test('a public demonstration offers its sample accounts first, and an own account on request', async () => {
  const backend = new FakeBackend();
  const persona = { id: 'p1', displayName: 'Marina', credentials: { email: 'marina@example.com', password: 'x' } };
  await show(backend, { enabled: true, personas: [persona], auth: { passwordEnabled: true } });
  backend.on('POST', '/demo/auth/login', () => {
    throw backend.refuse(409, 'FULL', 'A demonstração está cheia.');
  });
  await page.getByRole('button', { name: 'Marina' }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('A demonstração está cheia.');

  await page.getByRole('button', { name: 'Entrar ou criar minha conta' }).click();
  await expect.element(page.getByLabelText('E-mail')).toBeVisible();
  expect(page.getByRole('button', { name: 'Explorar sem entrar' }).query()).toBeNull();
  await page.getByRole('button', { name: 'Voltar às contas de demonstração' }).click();
  await expect.element(page.getByRole('button', { name: 'Marina' })).toBeVisible();
});
