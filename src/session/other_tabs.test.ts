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
  const endings = tabs.map(signOutWithOtherTabs);
  await tabs[0]!.signOut();
  await expect.poll(() => tabs.map(({ phase }) => phase)).toEqual(['anonymous', 'anonymous', 'authenticated']);
  expect(backend.sent('GET', '/auth/me')).toHaveLength(1);
  for (const end of endings) end();
});
