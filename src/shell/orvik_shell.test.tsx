/*
 * Runs the shell in a real browser page, with the app's route table and navigator but a fake
 * back-end. Each test calls `open` with a first route and a session, then clicks and reads either
 * the screen or the navigator's stack. The variables below are shared and set anew for each test,
 * so `open` must come before `navigator` is used.
 */
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { AppearanceController } from '../appearance/appearance_controller.ts';
import { AppScope, type AppScopes } from '../scopes.tsx';
import type { SessionController } from '../session/session_controller.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { ValueNotifier } from '../toolkit/notifier.ts';
import { OrvikShell } from './orvik_shell.tsx';
import { findRoute, parentOf } from './route_table.tsx';

let backend: FakeBackend;
let root: Root;
let navigator: PageNavigator;

beforeEach(() => {
  backend = new FakeBackend();
  // Answers for what the home page and the shell request by themselves. A test can register its
  // own answer for the same path later.
  backend.on('GET', '/lives', () => ({ lives: [] }));
  backend.on('GET', '/rankings/availability', () => ({ normalEnabled: false }));
});
afterEach(() => {
  // Unmounts first, so that React runs its clean-up while its elements are still in the document.
  root.unmount();
  document.body.replaceChildren();
});

function open(route: string, session: SessionController): void {
  const member = new ValueNotifier(undefined);
  navigator = new PageNavigator({
    // Each route gets a shell of its own, so a covered page and the page above it both have a
    // header and navigation.
    generate: (name) => ({ name, transition: 'none', render: () => <OrvikShell found={findRoute(name)} /> }),
    parentOf,
    first: route,
  });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session, appearance: new AppearanceController(session), member } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
}

it('shows guests the invitation to sign in only on pages for members', async () => {
  const session = backend.session();
  // Turns the session into a guest's. The home page still shows its content, while the messages
  // page is replaced by the invitation.
  session.user = undefined;
  open('/', session);
  await expect.element(page.getByText('Seu próximo encontro começa aqui.')).toBeVisible();
  await page.getByRole('button', { name: 'Mensagens' }).click();
  await page.getByRole('button', { name: 'Entrar no Orvik' }).click();
  expect(session.loginRequested).toBe(true);
});

it('has the parents of a page below it that was opened by its address', async () => {
  // Only this address is opened, so the pages that "Voltar" leads to must come from `parentOf`.
  open('/saques', backend.session());
  for (const parent of ['/carteira', '/perfil']) {
    await page.getByRole('button', { name: 'Voltar' }).first().click();
    await expect.poll(() => navigator.top.name).toBe(parent);
  }
});

it('opens another page from a tab, but not the current page again', async () => {
  open('/', backend.session());
  await page.getByRole('button', { name: 'Ao vivo' }).click();
  // The target equals the name of the current page, so the shell doesn't open it and the stack
  // keeps its single route.
  expect(navigator.routes).toHaveLength(1);
  await page.getByRole('button', { name: 'Perfil' }).click();
  await expect.poll(() => navigator.routes.map((route) => route.name)).toEqual(['/', '/perfil']);
});

it('refreshes the lives when the page is uncovered, and keeps the element of a card that has moved', async () => {
  const live = (id: string, viewerCount: number) => ({ id, viewerCount, host: { displayName: id } });
  let lives = [live('Ana', 9), live('Bia', 5)];
  // The handler reads `lives` on each request, so assigning a new list changes the next response.
  backend.on('GET', '/lives', () => ({ lives }));
  open('/', backend.session());
  const card = (name: string) => page.getByRole('button', { name: new RegExp(`^Live de ${name}`) });
  await expect.element(card('Bia')).toBeVisible();
  const before = card('Bia').element();

  void navigator.open('/molduras');
  await expect.element(page.getByRole('heading', { name: 'Sua assinatura visual.' })).toBeVisible();
  // Counted while the home page is covered, so that the check below finds exactly one more request
  // after `pop`.
  const asked = backend.sent('GET', '/lives').length;
  // Bia rises from 5 to 50 viewers and passes Ana's 9. The response still lists Ana first, so the
  // page has to do the ordering.
  lives = [live('Ana', 9), live('Bia', 50)];
  navigator.pop();
  // The page refreshes immediately. The live that moved to the top has kept its element.
  await expect.element(page.getByText('50', { exact: true })).toBeVisible();
  expect(backend.sent('GET', '/lives')).toHaveLength(asked + 1);
  // Compares the DOM elements themselves: a card that was created anew would look the same but
  // fail here.
  expect(card('Bia').element()).toBe(before);
  expect(page.getByRole('button', { name: /^Live de / }).elements()[0]).toBe(before);
});
