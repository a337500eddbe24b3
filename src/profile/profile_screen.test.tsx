import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AppearanceController } from '../appearance/appearance_controller.ts';
import { PublicDemo } from '../data/public_demo.ts';
import { OrvikUser } from '../people/orvik_user.ts';
import { OutfitCache } from '../people/outfit_cache.ts';
import { AppScope, type AppScopes } from '../scopes.tsx';
import { closeWithSession } from '../session/close_with_session.ts';
import type { SessionController } from '../session/session_controller.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { SharedWallet } from '../wallet/shared_wallet.ts';
import { Material } from '../widgets/lazy_page.tsx';
import { ProfileScreen } from './profile_screen.tsx';

let root: Root;
let backend: FakeBackend;
let session: SessionController;
let navigator: PageNavigator;

beforeEach(() => {
  OutfitCache.invalidate();
  backend = new FakeBackend()
    .on('GET', '/wallet', () => ({ wallet: { balance: '1248000' } }))
    .on('GET', '/users/frames', () => ({ frames: {} }));
  session = backend.session();
  navigator = new PageNavigator({
    generate: (name) => ({
      name,
      transition: 'none',
      render: () => (name === '/perfil' ? <ProfileScreen wide={false} /> : name),
    }),
    first: '/perfil',
  });
  closeWithSession(navigator, session);
});
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
});

async function show() {
  await SharedWallet.of(session.api).load('me');
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session, appearance: new AppearanceController(session) } as AppScopes}>
      <Material>
        <NavigatorView navigator={navigator} unnamedFrame={Material} renderFailure={() => 'broken'} />
      </Material>
    </AppScope>,
  );
  await expect.element(page.getByRole('heading', { name: 'Meu perfil' })).toBeVisible();
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const tab = (name: string) => page.getByRole('tab', { name, exact: true });
const member = () => {
  const expiresAt = new Date(Date.now() + 60_000).toISOString();
  return { frames: { me: { id: 'essential', svip: { level: 2, expiresAt, benefits: { title: true } } } } };
};

test('a failed balance can be loaded again, and closing a page above the profile refreshes it', async () => {
  // The app retries a lost request by itself, but not a refused one.
  backend.on('GET', '/wallet', () => {
    throw backend.refuse(409);
  });
  await show();
  backend.on('GET', '/wallet', () => ({ wallet: { balance: '1248000' } }));
  await userEvent.click(button('Saldo indisponível'));
  await expect.element(page.getByText('1.248.000')).toBeVisible();

  backend.on('GET', '/wallet', () => ({ wallet: { balance: '7' } }));
  await userEvent.click(button('Ver carteira'));
  await expect.element(page.getByText('/carteira')).toBeVisible();
  navigator.pop();
  await expect.element(page.getByText('7', { exact: true })).toBeVisible();
});

test('"Meu conteúdo" selects its tab, also with the keyboard', async () => {
  await show();
  await userEvent.click(page.getByText('Seu visual, do seu jeito.'));
  await expect.element(tab('Meu conteúdo')).toHaveFocus();
  await expect.element(page.getByText('Sua moldura atual')).toBeVisible();
});

test("the next user starts at the first tab and doesn't see the previous balance", async () => {
  await show();
  await userEvent.click(button('Configurações'));
  await expect.element(button('Sair da conta')).toBeVisible();
  session.user = new OrvikUser({ ...session.user!, id: 'bia' });
  session.clearMessage();
  await expect.element(tab('Visão geral')).toHaveAttribute('aria-selected', 'true');
  expect(page.getByText('1.248.000').query()).toBeNull();
});

const changes = ['Editar perfil', 'Alterar foto de perfil', 'Editar meu card', 'Molduras'];

test('a member can change everything that others see', async () => {
  backend.on('GET', '/users/frames', member);
  await show();
  for (const name of changes) await expect.element(button(name)).toBeVisible();
});

test('an entrance from the shop replaces that of the membership until it is taken off', async () => {
  const member = { level: 2, expiresAt: new Date(Date.now() + 60_000).toISOString() };
  const appearance = { arrivalLevel: 2, arrivalExpiresAt: member.expiresAt };
  let equipped = true;
  backend
    .on('GET', '/users/frames', () => ({ frames: { me: { id: 'essential', svip: { ...member, appearance } } } }))
    .on('GET', '/entries', () => ({
      items: [{ id: 'emerald-racer', name: 'Esmeralda veloz', enabled: true, owned: true, equipped }],
    }));
  await show();
  await userEvent.click(tab('Meu conteúdo'));
  await userEvent.click(page.getByTestId('profile-content-entrances'));
  await expect.element(page.getByRole('heading', { name: 'Esmeralda veloz' })).toBeVisible();
  equipped = false;
  OutfitCache.invalidate();
  await expect.element(page.getByRole('heading', { name: 'Entradas · SVIP 2' })).toBeVisible();
});

test('the public demonstration shows everything but lets the user change nothing', async () => {
  session.api.demoOptions = PublicDemo.fromJson({ enabled: true });
  backend.on('GET', '/users/frames', member);
  await show();
  await expect.element(page.getByText('SVIP 2')).toBeVisible();
  for (const name of changes) expect(button(name).query(), name).toBeNull();
  await expect.element(button('Recarregar')).toBeDisabled();
  await userEvent.click(tab('Meu conteúdo'));
  await expect.element(button('Gerenciar coleção')).toBeDisabled();
  await expect.element(button('Meus presentes')).toBeEnabled();
  await userEvent.click(tab('Configurações'));
  await expect.element(button('Sair da conta')).toBeEnabled();
  expect(page.getByText('Autorizar acesso').query()).toBeNull();
});

test('the collection sheet closes when the session ends and sends no more requests', async () => {
  const gift = { id: 'rose', name: 'Rosa', enabled: false };
  backend
    .on('GET', '/wallet/inventory', () => ({ gifts: [{ gift, quantity: 3 }] }))
    .on('GET', '/frames', () => ({ items: [] }))
    .on('GET', '/svip', () => ({}))
    .on('GET', '/bubbles', () => ({ items: [] }));
  await show();
  await userEvent.click(tab('Meu conteúdo'));
  await userEvent.click(button('Gerenciar coleção'));
  await userEvent.click(button('Presentes'));
  await expect.element(page.getByText('Temporariamente indisponível')).toBeVisible();
  const asked = backend.sent('GET', '/wallet').length;
  session.user = undefined;
  session.phase = 'anonymous';
  session.clearMessage();
  await expect.poll(() => navigator.routes.length).toBe(1);
  expect(backend.sent('GET', '/wallet')).toHaveLength(asked);
});
