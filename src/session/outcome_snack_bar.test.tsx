/*
 * Checks when an outcome counts as shown on a page, using a real navigator, and when a snack bar
 * is dropped because the session has changed. The first test polls, since the count follows
 * React's rendering of the pages.
 */
import { createRoot } from 'react-dom/client';
import { afterEach, expect, test, vi } from 'vitest';
import { FakeBackend } from '../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { isShownOnPage, outcomeSnackBar, useShownOnPage } from './outcome_snack_bar.ts';

// `spy: true` keeps the module's real behaviour and only records the calls.
vi.mock('../toolkit/snack_bar.tsx', { spy: true });

/**
 * Subjects are compared by identity, so both pages must use this very object.
 */
const order = {};
function OrderPage() {
  useShownOnPage(order);
  return 'order';
}

const root = createRoot(document.body.appendChild(document.createElement('div')));
afterEach(() => root.unmount());

test('a page shows the outcome of an order while it is open and not covered', async () => {
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => 'below' }) });
  root.render(<NavigatorView navigator={navigator} renderFailure={() => 'broken'} />);
  const seen = (expected: boolean) => expect.poll(() => isShownOnPage(order)).toBe(expected);
  void navigator.push({ render: () => <OrderPage /> });
  await seen(true);
  void navigator.push({ render: () => 'over it' });
  await seen(false);
  navigator.pop();
  await seen(true);
  // Two pages show the same order.
  void navigator.push({ render: () => <OrderPage /> });
  // The lower page is covered and stops counting, but the upper one counts in its place. Popping
  // it hands the count back.
  await seen(true);
  navigator.pop();
  await seen(true);
  navigator.pop();
  await seen(false);
});

test('the next user never reads the outcome of the previous user’s request', async () => {
  const { api } = new FakeBackend().session();
  const first = outcomeSnackBar(api);
  first('Saque pago.');
  expect(showSnackBar).toHaveBeenCalledOnce();
  await api.clearSession();
  first('Saque recusado.');
  // Still one call: the second message came after `clearSession` and was dropped.
  expect(showSnackBar).toHaveBeenCalledOnce();
});
