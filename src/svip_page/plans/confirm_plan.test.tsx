import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { MembershipController, offerChanged, pollInterval } from '../membership_controller.ts';
import { confirmPlan } from './confirm_plan.tsx';

test('a price that changes while the user reads it can no longer be confirmed', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  let priceDiamonds = '390';
  const backend = new FakeBackend().on('GET', '/svip', () => ({
    enabled: true,
    acquisition: { displayMode: 'plan', globalMode: 'plan', canAcquire: true },
    plans: {
      revision: 1,
      items: [{ id: 'daily', priceDiamonds, durationSeconds: 86_400, initialLevel: 3, enabled: true }],
    },
  }));
  const session = backend.session({ id: 'reader' });
  const controller = new MembershipController(session);
  await controller.load();
  const navigator = new PageNavigator({ generate: (name) => ({ name, transition: 'none', render: () => 'SVIP' }) });
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
  const [offer] = controller.svip!.offers;
  void confirmPlan(navigator, session, { controller, offer: offer!, balance: 500n });
  await expect.element(page.getByRole('button', { name: 'Confirmar compra' })).toBeVisible();
  // The interval starts shortly after the button appears.
  await expect.poll(() => vi.getTimerCount()).toBe(1);
  priceDiamonds = '790';
  vi.advanceTimersByTime(pollInterval);
  await expect.element(page.getByText(offerChanged)).toBeVisible();
  controller.dispose();
  root.unmount();
  vi.useRealTimers();
});
