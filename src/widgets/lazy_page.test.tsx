/*
 * Checks that a dialog over a lazily loaded page is there at once, with no wait for `Material`.
 */
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test } from 'vitest';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { lazyPage, Material } from './lazy_page.tsx';
import { showOrvikDialog } from './modals.tsx';

test('the first dialog over a page opens immediately', async () => {
  const Page = lazyPage(async () => () => 'page');
  // Also loads `Material`, which frames the dialog below.
  await Page.preload();
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => <Page /> }) });
  const place = document.body.appendChild(document.createElement('div'));
  flushSync(() =>
    createRoot(place).render(
      <NavigatorView navigator={navigator} unnamedFrame={Material} renderFailure={() => 'broken'} />,
    ),
  );
  // `flushSync` renders before the next line reads the text, so a dialog that still had to load
  // would be missing from it.
  flushSync(() => void showOrvikDialog(navigator, () => 'question'));
  expect(place.textContent).toBe('pagequestion');
});
