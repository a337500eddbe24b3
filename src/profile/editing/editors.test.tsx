import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PublicDemo } from '../../data/public_demo.ts';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { closeWithSession } from '../../session/close_with_session.ts';
import { Drafts } from '../../session/drafts.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { Material } from '../../widgets/lazy_page.tsx';
import { showProfileCardEditor, showProfileEditor } from './open_editors.tsx';

let root: Root;
let backend: FakeBackend;
let session: SessionController;
let navigator: PageNavigator;

beforeEach(() => {
  sessionStorage.clear();
  backend = new FakeBackend();
  session = backend.session({ avatarUrl: undefined });
  navigator = new PageNavigator({ generate: (name) => ({ name, render: () => 'the page' }) });
  closeWithSession(navigator, session);
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session, drafts: new Drafts(session) } as unknown as AppScopes}>
      <NavigatorView navigator={navigator} unnamedFrame={Material} renderFailure={() => 'broken'} />
    </AppScope>,
  );
});
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
});

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('Back asks before discarding a new name; after cancelling, the name can still be saved', async () => {
  backend.on('POST', '/auth/profile', ({ body }) => ({
    user: { ...session.user, role: 'user', displayName: body?.displayName },
  }));
  const saved = showProfileEditor(navigator, session);
  await userEvent.fill(page.getByLabelText('Nome de exibição'), 'Ana de Lima');
  expect(navigator.maybePop()).toBe(false);
  await userEvent.click(button('Continuar editando'));
  await userEvent.click(button('Salvar alterações'));
  expect(await saved).toBe(true);
  expect(session.user?.displayName).toBe('Ana de Lima');
});

test('Escape closes an editor but asks before discarding changes; a click outside does neither', async () => {
  await page.viewport(900, 800);
  const closed = showProfileEditor(navigator, session);
  const name = page.getByLabelText('Nome de exibição');
  await userEvent.fill(name, 'Ana de Lima');
  await userEvent.keyboard('{Escape}');
  await userEvent.click(button('Continuar editando'));
  await userEvent.fill(name, session.user!.displayName);
  document.elementFromPoint(5, 5)!.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await expect.element(name).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(await closed).toBe(false);
});

test('typed text is restored when the same user signs in again after a lost session', async () => {
  const { user } = session;
  const saved = showProfileEditor(navigator, session);
  await userEvent.fill(page.getByLabelText('Nome de exibição'), 'Ana de Lima');
  session.api.onSessionLost?.();
  expect(await saved).toBe(false);
  Object.assign(session, { user, phase: 'authenticated' });
  void showProfileEditor(navigator, session);
  await expect.element(page.getByLabelText('Nome de exibição')).toHaveValue('Ana de Lima');
});

test("editors don't open in a public demonstration or without a session", async () => {
  const answers = () => Promise.all([showProfileEditor(navigator, session), showProfileCardEditor(navigator, session)]);
  session.api.demoOptions = PublicDemo.fromJson({ enabled: true });
  expect(await answers()).toEqual([false, false]);
  session.api.demoOptions = PublicDemo.disabled;
  session.api.onSessionLost?.();
  expect(await answers()).toEqual([false, false]);
  expect(navigator.routes).toHaveLength(1);
});
