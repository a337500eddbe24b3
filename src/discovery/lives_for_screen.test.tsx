/*
 * Checks in a real browser that the home page recovers its state after its elements were removed.
 * The test chooses a category, loads a second page of lives, opens enough other pages that the
 * home page leaves the document, and goes back.
 */
import { createRoot } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AppScope, type AppScopes } from '../scopes.tsx';
import { FakeBackend } from '../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { HomeScreen } from './home_screen.tsx';
import { LivesForScreen } from './lives_for_screen.tsx';

const place = document.body.appendChild(document.createElement('div'));
const root = createRoot(place);
afterEach(() => root.unmount());

test('a home page that is built again shows the chosen category and all lives that were loaded', async () => {
  const live = (title: string) => ({ id: title, title, category: 'Música', host: { id: title, displayName: title } });
  // The second response has no cursor, so the list ends after two lives.
  const backend = new FakeBackend().on('GET', '/lives', ({ query }) =>
    query.get('cursor') === 'next' ? { lives: [live('Segunda')] } : { lives: [live('Primeira')], nextCursor: 'next' },
  );
  const navigator = new PageNavigator({
    generate: (name) => ({
      name,
      transition: 'none',
      render: () => (name === '/' ? <LivesForScreen screen={HomeScreen} wide={false} /> : 'Outra página'),
    }),
  });
  // Only the session is provided, hence the cast. Code under test that needs another scope would
  // find it undefined.
  const scopes = { session: backend.session() } as unknown as AppScopes;
  root.render(
    <AppScope value={scopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
  const category = page.getByRole('button', { name: 'Música', exact: true });
  await userEvent.click(category);
  await userEvent.click(page.getByRole('button', { name: 'Ver mais lives' }));
  const last = page.getByRole('button', { name: 'Live de Segunda: Segunda' });
  await expect.element(last).toBeVisible();

  for (let number = 0; number < 8; number++) void navigator.open(`/pagina/${number}`);
  // Proves that the page was really removed. Without this, the checks below could pass on elements
  // that had merely stayed in place.
  await expect.element(last).not.toBeInTheDocument();
  for (let number = 0; number < 8; number++) navigator.pop();
  // "Segunda" is on the second page, so it can only reappear if the number of loaded pages was
  // kept.
  await expect.element(last).toBeVisible();
  await expect.element(category).toHaveAttribute('aria-pressed', 'true');
});
