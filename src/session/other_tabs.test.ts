/*
 * Checks how a sign-out in one tab spreads to others, with several sessions in one process
 * standing in for tabs. Each session is connected through `signOutWithOtherTabs` before the first
 * one signs out. The phases are polled, because the news reaches the other sessions
 * asynchronously.
 */
import { expect, test } from 'vitest';
import { FakeBackend } from '../testing/fake_backend.ts';
import { signOutWithOtherTabs } from './other_tabs.ts';

test('a sign-out ends the same session in other tabs, but not those of other users', async () => {
  let isOver = false;
  const backend = new FakeBackend()
    .on('GET', '/auth/options', () => ({}))
    .on('GET', '/auth/me', () => {
      if (isOver) throw backend.refuse(401);
      return { user: { id: 'ana', publicId: '1', displayName: 'Ana', role: 'user' } };
    })
    .on('POST', '/auth/logout', () => {
      isOver = true;
      return {};
    });
  const tabs = ['ana', 'ana', 'bia'].map((id) => backend.session({ id }));
  // This tab has signed in by itself, so it has to ask the back-end.
  tabs[1]!.api.accessToken = 'own';
  const endings = tabs.map(signOutWithOtherTabs);
  await tabs[0]!.signOut();
  await expect.poll(() => tabs.map(({ phase }) => phase)).toEqual(['anonymous', 'anonymous', 'authenticated']);
  // Only the second tab asks: its token differs from the ended one, and the 401 ends its session.
  // The third belongs to another person and ignores the message.
  expect(backend.sent('GET', '/auth/me')).toHaveLength(1);
  for (const end of endings) end();
});

test('a tab without a network ends its session too', async () => {
  const backend = new FakeBackend().on('POST', '/auth/logout', () => ({}));
  for (const path of ['/auth/options', '/auth/me']) {
    backend.on('GET', path, () => {
      throw backend.offline();
    });
  }
  // All three belong to the same user. The matching token ends the second session without a
  // request, while the third has to ask, gets no answer and stays signed in.
  const tabs = ['shared', 'shared', 'other'].map((token) => {
    const tab = backend.session({ id: 'ana' });
    tab.api.accessToken = token;
    return tab;
  });
  const endings = tabs.map(signOutWithOtherTabs);
  await tabs[0]!.signOut();
  await expect.poll(() => tabs.map(({ phase }) => phase)).toEqual(['anonymous', 'anonymous', 'authenticated']);
  for (const end of endings) end();
});
