/*
 * Connects a real `PageNavigator` to a fake session and checks which routes survive as users come
 * and go. The tests cover the end of a session, a change of user, and pages restored by a reload
 * or Forward. They compare the stack from the lowest route to the top.
 */
import { afterEach, expect, test } from 'vitest';
import { FakeBackend } from '../testing/fake_backend.ts';
import { PageNavigator } from '../toolkit/navigator.tsx';
import { closeWithSession } from './close_with_session.ts';

const render = () => null;

afterEach(() => sessionStorage.clear());

test('forms and dialogs close when their session ends; pages with an address stay', async () => {
  const backend = new FakeBackend()
    .on('POST', '/auth/logout', () => ({}))
    .on('POST', '/auth/login', () => ({
      user: { id: 'me', publicId: '1', displayName: 'Ana', role: 'user' },
      accessToken: 'new',
    }));
  const session = backend.session();
  const navigator = new PageNavigator({ generate: (name) => ({ name, render }) });
  closeWithSession(navigator, session);
  // Routes without an address appear by their kind, hence 'page' and 'dialog' among the paths.
  const stack = () => navigator.routes.map((route) => route.name ?? route.kind);

  void navigator.open('/suporte');
  const form = navigator.push({ render });
  void navigator.open('/legal/terms');
  const question = navigator.pushPopup({ kind: 'dialog', render });
  // A call on the session that doesn't end it must leave the forms and dialogs open.
  session.clearMessage();
  expect(stack()).toEqual(['/', '/suporte', 'page', '/legal/terms', 'dialog']);
  await session.signOut();
  expect(stack()).toEqual(['/', '/suporte', '/legal/terms']);
  // Closing a route settles its promise with undefined, so code that awaits a form or dialog isn't
  // left hanging.
  expect(await Promise.all([form, question])).toEqual([undefined, undefined]);

  // Popups that a guest opened stay open after signing in.
  void navigator.pushPopup({ kind: 'menu', render });
  // The menu was opened without a session, so no owner is recorded for it and `close` passes over
  // it.
  await session.authenticateAction('login', {});
  expect(stack()).toEqual(['/', '/suporte', '/legal/terms', 'menu']);
});

test('a different user starts at home, or on the page that was opened for the sign-in', async () => {
  const backend = new FakeBackend().on('POST', '/auth/logout', () => ({}));
  const session = backend.session();
  const navigator = new PageNavigator({ generate: (name) => ({ name, render }) });
  closeWithSession(navigator, session);
  // Signs in as the given user and returns the addresses that are left in the stack.
  const enter = async (id: string) => {
    const user = { id, publicId: '1', displayName: id, role: 'user' };
    backend.on('POST', '/auth/login', () => ({ user, accessToken: id }));
    await session.authenticateAction('login', {});
    return navigator.routes.map(({ name }) => name);
  };
  void navigator.open('/pessoa/bia');
  await session.signOut();
  expect(await enter('me')).toEqual(['/', '/pessoa/bia']);
  await session.signOut();
  // Both pages were seen by 'me', the lowest one too, so the stack restarts at home.
  expect(await enter('caio')).toEqual(['/']);

  void navigator.open('/perfil');
  await session.signOut();
  // Opened while nobody is signed in, so it has no reader yet. '/' and '/perfil' were seen by
  // 'caio', which leaves only this page when 'dora' enters.
  void navigator.open('/live/12');
  expect(await enter('dora')).toEqual(['/live/12']);
});

test('after a reload and with Forward, pages of a previous user are not opened again', async () => {
  const backend = new FakeBackend();
  // Builds a new navigator and new readers, like a reload. The pages are restored after
  // `closeWithSession` has subscribed, so they are examined at once.
  const start = (userId: string, pages?: ReadonlyArray<{ id?: string; name: string }>) => {
    const navigator = new PageNavigator({ generate: (name) => ({ name, render }) });
    closeWithSession(navigator, backend.session({ id: userId }));
    if (pages) navigator.restart(pages);
    return navigator;
  };
  const names = ({ routes }: PageNavigator) => routes.map(({ name }) => name);
  const first = start('me');
  void first.open('/pessoa/bia');
  // The IDs are kept with the names, because a page is matched to its earlier reader across
  // navigators.
  const pages = first.routes.map(({ id, name }) => ({ id, name: name! }));
  expect(names(start('me', pages))).toEqual(['/', '/pessoa/bia']);

  const next = start('caio', pages);
  expect(names(next)).toEqual(['/']);
  const home = next.top;
  // Bringing back the pages of 'me' must leave 'caio' with nothing but his home page.
  next.reopen(pages);
  expect(next.routes).toEqual([home]);
});
