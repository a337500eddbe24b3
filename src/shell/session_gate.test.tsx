/*
 * Renders the navigator in a real browser against a fake back-end and checks what users in
 * different session states find at an address. A test starts from the signed-in session of
 * beforeEach, usually changes it, and then calls open, which builds the state and the page around
 * it. Afterwards it looks for headings, buttons or alerts, or counts the attempts to restore the
 * session. The cleanup relies on what open has set, so every test has to call it.
 */
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { OrvikAppState } from '../app_state.ts';
import { PublicDemo } from '../data/public_demo.ts';
import { AppScope } from '../scopes.tsx';
import type { SessionController } from '../session/session_controller.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { NavigatorView } from '../toolkit/navigator.tsx';
import { followBrowserHistory } from '../toolkit/page_history.ts';
import { pause } from '../toolkit/pause.ts';
// Preloaded, because on a busy machine loading them takes longer than the test's timeout.
import '../session/sign_in/auth_screen.tsx';
import '../widgets/material_setup.tsx';

let backend: FakeBackend;
let session: SessionController;
let state: OrvikAppState;
let root: Root;
let untie: () => void;

beforeEach(() => {
  backend = new FakeBackend();
  session = backend.session();
});
// The document and the browser history outlive a test, so the elements are removed and the address
// goes back to the home page for the next one.
afterEach(() => {
  untie();
  root.unmount();
  state.dispose();
  document.body.replaceChildren();
  history.pushState(null, '', '/');
});

/**
 * The address is pushed before the state and its navigator exist, as when a user arrives by a
 * link. Changes to the session that the first render should see must come before this call.
 */
function open(address: string): void {
  history.pushState(null, '', address);
  state = new OrvikAppState(session);
  untie = followBrowserHistory(state.navigator);
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={state}>
      <NavigatorView navigator={state.navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
}

/**
 * The new options inherit everything from the old object and override one value, which leaves the
 * original untouched. Without guestEnabled, every guest page would show the sign-in form.
 */
const guest = () => {
  session.user = undefined;
  session.phase = 'anonymous';
  session.authOptions = Object.assign(Object.create(session.authOptions), { guestEnabled: true });
};
const newcomer = () => {
  session.user = Object.assign(Object.create(session.user!), { profileCompleted: false });
};
const visitor = () => {
  session.api.demoOptions = PublicDemo.fromJson({ enabled: true });
};
const unknown = () => {
  session.phase = 'checking';
};

/**
 * The session of the fake back-end is already signed in with a complete profile, so nothing has to
 * change.
 */
const member = () => {};

// Guests see an invitation at /perfil, but the sign-in form at /live/l-1, whose route asks for it.
// A query doesn't hide a page, whereas /carteira/ with its final slash matches no route and ends
// on the home page.
test.each([
  ['a guest', '/perfil', 'A conexão começa com você.', guest],
  ['a guest', '/conversa/c-1', 'A conexão começa com você.', guest],
  ['a guest', '/', 'Acontecendo agora', guest],
  ['a guest', '/live/l-1', 'Bom ter você por perto.', guest],
  ['a guest', '/excluir-conta', 'Bom ter você por perto.', guest],
  ['a newcomer', '/carteira', 'com a sua cara.', newcomer],
  ['a newcomer', '/privacidade', 'Privacidade e conta', newcomer],
  ['a visitor of the demonstration', '/agencia/jornada', 'Demonstração pública', visitor],
  ['a user whose session is being restored', '/legal/terms', 'Termos de uso', unknown],
  ['a member', '/perfil?x=1', 'Meu perfil', member],
  ['a member', '/carteira/', 'Acontecendo agora', member],
])('%s at %s finds "%s"', async (_, address, heading, become) => {
  become();
  open(address);
  await expect.element(page.getByRole('heading', { name: heading })).toBeVisible();
});

test('the end of a session is announced once on pages that guests can use', async () => {
  open('/perfil');
  await expect.element(page.getByRole('heading', { name: 'Meu perfil' })).toBeVisible();
  // Guests must be allowed here, or the lost session would lead to the sign-in form, which shows
  // the message itself instead of an alert.
  session.authOptions = Object.assign(Object.create(session.authOptions), { guestEnabled: true });
  session.api.onSessionLost?.();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Sua sessão terminou.');
  expect(session.message).toBeUndefined();
});

test('a session that could not be restored at the start is restored once more before an error is shown', async () => {
  session.user = undefined;
  session.phase = 'unavailable';
  const fail = vi.fn(() => {
    throw backend.offline();
  });
  backend.on('GET', '/access/status', fail);
  open('/perfil');
  const retry = page.getByRole('button', { name: 'Tentar novamente' });
  await expect.element(retry).toBeVisible();
  // The phase was set by hand, so this one request comes from the attempt made after opening. The
  // click adds the second.
  expect(fail).toHaveBeenCalledTimes(1);
  await retry.click();
  await vi.waitFor(() => expect(fail).toHaveBeenCalledTimes(2));
  await expect.element(retry).toBeVisible();
  expect(fail).toHaveBeenCalledTimes(2);
});

test('an unavailable session is restored when the back-end answers again, but not if it is in use by then', async () => {
  // Only the interval functions are faked. Timeouts keep running in real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  session.phase = 'unavailable';
  const restore = vi.spyOn(session, 'restore').mockResolvedValue();
  // Each request replaces this function, so the test decides when the back-end answers. It must be
  // called after respond, which waits for the request.
  let answer = () => {};
  backend.on('GET', '/access/status', () => new Promise((resolve) => (answer = () => resolve({}))));
  const respond = async () => {
    const asked = () => backend.sent('GET', '/access/status').length > 0;
    await vi.waitFor(() => {
      // Time stops advancing once a request is out, so that no further interval passes while it is
      // pending.
      if (!asked()) vi.advanceTimersByTime(10_000);
      expect(asked()).toBe(true);
    });
    // Forgets the request, so that the next call waits for a new one.
    backend.requests.length = 0;
  };
  open('/perfil');
  await expect.element(page.getByRole('button', { name: 'Tentar novamente' })).toBeVisible();
  // Opening the page may already have restored the session. Only calls from here on count.
  restore.mockClear();
  await respond();
  answer();
  await vi.waitFor(() => expect(restore).toHaveBeenCalledOnce());

  await respond();
  // The session comes into use while the request is still pending, so the late answer must not
  // restore it again.
  session.phase = 'authenticated';
  answer();
  // A call that must not happen can't be awaited, so the test gives it some time to appear.
  await pause(100);
  expect(restore).toHaveBeenCalledOnce();
});
