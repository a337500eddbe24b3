import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { lazyComponent } from './lazy_component.tsx';
import { NavigatorView, PageNavigator } from './navigator.tsx';

let root: Root;
beforeEach(() => {
  root = createRoot(document.body.appendChild(document.createElement('div')));
});
afterEach(() => root.unmount());

/** Opens a page whose code fails to load this many times. */
function openAfterFailures(failures: number): void {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const load = vi.fn(async () => {
    if (load.mock.calls.length <= failures) throw new TypeError('Failed to fetch dynamically imported module');
    return () => <p>loaded</p>;
  });
  const Screen = lazyComponent(load);
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => <Screen /> }) });
  root.render(
    <NavigatorView
      navigator={navigator}
      renderFailure={(tryAgain) => (
        <button type="button" onClick={tryAgain}>
          Again
        </button>
      )}
    />,
  );
}

test('a page whose code failed to load loads it again on retry', async () => {
  openAfterFailures(2);
  await page.getByRole('button', { name: 'Again' }).click();
  await expect.element(page.getByText('loaded')).toBeVisible();
});

test('a page appears without an error when its code fails to load only once', async () => {
  openAfterFailures(1);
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
