import { createRoot } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { isShownOnPage, useShownOnPage } from './outcome_snack_bar.ts';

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
  await seen(true);
  navigator.pop();
  await seen(true);
  navigator.pop();
  await seen(false);
});
