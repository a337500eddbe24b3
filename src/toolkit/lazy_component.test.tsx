import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { lazyComponent } from './lazy_component.tsx';
import { NavigatorView, PageNavigator } from './navigator.tsx';

test('a page whose code failed to load loads it again on retry', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const load = vi.fn(async () => {
    if (load.mock.calls.length === 1) throw new TypeError('Failed to fetch dynamically imported module');
    return () => <p>loaded</p>;
  });
  const Screen = lazyComponent(load);
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => <Screen /> }) });
  createRoot(document.body.appendChild(document.createElement('div'))).render(
    <NavigatorView
      navigator={navigator}
      renderFailure={(tryAgain) => (
        <button type="button" onClick={tryAgain}>
          Again
        </button>
      )}
    />,
  );
  await page.getByRole('button', { name: 'Again' }).click();
  await expect.element(page.getByText('loaded')).toBeVisible();
});

test('a page whose code was preloaded is rendered immediately', async () => {
  const Screen = lazyComponent(async () => () => <p>ready</p>);
  await Screen.preload();
  const place = document.createElement('div');
  const root = createRoot(place);
  flushSync(() => root.render(<Screen />));
  expect(place.textContent).toBe('ready');
});
