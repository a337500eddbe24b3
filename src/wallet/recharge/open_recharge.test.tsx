/*
 * Opens the recharge sheet in a real browser on a low, wide viewport and checks that the phone
 * field can still be reached with the keyboard open.
 */
import { createRoot } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { Material } from '../../widgets/lazy_page.tsx';
import { openRecharge } from './open_recharge.tsx';

// The tests share one document, so the simulated keyboard, the rendered elements and the viewport
// size are reset.
afterEach(async () => {
  document.documentElement.style.removeProperty('--keyboard-inset');
  document.body.replaceChildren();
  await page.viewport(390, 844);
});

test('on a phone in landscape, the phone number is visible above the keyboard', async () => {
  const session = new FakeBackend()
    .on('GET', '/recharge/catalog', () => ({
      packages: [],
      gateways: [{ gateway: 'cashfree', method: 'upi', label: 'UPI', environment: 'sandbox' }],
    }))
    .session();
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => name }) });
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session } as AppScopes}>
      <NavigatorView navigator={navigator} unnamedFrame={Material} renderFailure={() => 'broken'} />
    </AppScope>,
  );
  await page.viewport(844, 340);
  // Not awaited, because the promise resolves only when the sheet is closed.
  void openRecharge(navigator, { onCredited() {} });
  const field = page.getByLabelText('Telefone para Cashfree');
  await field.click();
  // No real keyboard opens here; the custom property stands for one and leaves 140 of the 340
  // pixels.
  document.documentElement.style.setProperty('--keyboard-inset', '200px');
  field.element().scrollIntoView({ block: 'nearest' });
  const { x, y, height } = field.element().getBoundingClientRect();
  // elementFromPoint returns the topmost element at that point, or null outside the viewport, so a
  // covered field fails as well as one scrolled away.
  expect(document.elementFromPoint(x + 10, y + height / 2)).toBe(field.element());
  root.unmount();
});
