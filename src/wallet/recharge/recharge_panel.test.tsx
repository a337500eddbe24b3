/*
 * Runs the real panel and controller in a browser against a fake back-end, from choosing a package
 * to the credited order. The tests steer the back-end by replacing handlers or the shared `order`,
 * and then check what the page shows. Intervals are faked, so polling moves only when the clock is
 * advanced, while other timers keep running in real time.
 */
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { JsonMap } from '../../data/json.ts';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { RechargeController } from './recharge_controller.ts';
import { RechargePanel } from './recharge_panel.tsx';

let root: Root;
let controller: RechargeController;
let navigator: PageNavigator;
/**
 * The handlers read this variable at each request, so assigning a new object changes what the next
 * response says.
 */
let order: JsonMap;
const backend = new FakeBackend();
const onCredited = vi.fn();

/**
 * The sum goes through `Number` because adding the texts would give "30015" instead of "315".
 * Every package costs 1990 minor units, which the review button shows as R$ 19,90.
 */
const offer = (id: string, diamonds: string, bonus: string) => ({
  id,
  revision: 1,
  baseDiamonds: diamonds,
  bonusDiamonds: bonus,
  totalDiamonds: `${Number(diamonds) + Number(bonus)}`,
  price: { amountMinor: '1990', currency: 'BRL', country: 'BR', channel: 'web' },
});

beforeEach(() => {
  // Has to precede the render, so that the intervals started by the panel are the fake ones.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  // Without a `gateway`, the order counts as simulated, not as an external payment.
  order = { id: 'order', status: 'pending', totalDiamonds: '315' };
  backend
    .on('GET', '/recharge/catalog', () => ({
      packages: [offer('small', '300', '15'), offer('plain', '60', '0')],
      simulationEnabled: true,
      paymentMethods: ['pix'],
    }))
    .on('GET', '/wallet/recharges', () => ({ orders: [order] }))
    .on('POST', '/wallet/recharges', () => ({ order }));
  // The keys of open orders are stored for each user.
  const session = backend.session({ id: crypto.randomUUID() });
  controller = new RechargeController(session.api, { channel: 'web', userId: session.user!.id });
  const panel = <RechargePanel controller={controller} onCredited={onCredited} />;
  navigator = new PageNavigator({ generate: (name) => ({ name, transition: 'none', render: () => panel }) });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
});
afterEach(() => {
  root.unmount();
  controller.dispose();
  document.body.replaceChildren();
  vi.useRealTimers();
  // The mock is shared by the whole file; without this, calls from one test would count in the
  // next.
  onCredited.mockClear();
});

const button = (name: string | RegExp) => page.getByRole('button', { name });

async function buy(): Promise<void> {
  await button(/^Diamantes: 300\. Total a receber: 315 Diamantes\. Bônus incluído: 15\./).click();
  // Resolved to the DOM element once, so that both clicks run in the same turn. The panel's
  // `isAsking` flag has to drop the second one.
  const review = button('Revisar · R$ 19,90').element() as HTMLElement;
  // On a slow device, both taps arrive before the dialog opens.
  review.click();
  review.click();
  await button('Criar pedido de teste').click();
  await expect.element(page.getByText('Aguardando confirmação')).toBeVisible();
}

test('an open order is polled while the panel is visible, and its credit is reported once', async () => {
  await buy();
  // Catalog and history requests have no `requestKey` in their query, so they aren't counted.
  const checks = () => backend.requests.filter(({ query }) => query.has('requestKey')).length;
  const pass = async (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    // `resolve` ignores calls while another is running, so the next step must wait until this
    // check has finished.
    await vi.waitFor(() => expect(controller.resolving).toBe(false));
  };
  await pass(6);
  expect(checks()).toBe(1);
  void navigator.push({ transition: 'none', render: () => 'in front' });
  await expect.element(page.getByText('in front')).toBeVisible();
  // A whole minute behind another page must not add a check: the count stays at 1.
  await pass(60);
  expect(checks()).toBe(1);
  navigator.pop();
  await expect.element(button('Consultar pagamento de teste')).toBeVisible();
  order = { ...order, status: 'credited' };
  await pass(6);
  await expect.element(page.getByText('Recarga concluída')).toBeVisible();
  // Reloading notifies the panel again while the order is still credited. The callback depends on
  // the order's id, so it must not run a second time.
  await controller.loadCatalog();
  expect(onCredited).toHaveBeenCalledTimes(1);
  // The selection is cleared, so that another tap doesn't buy the same package again.
  await expect.element(button('Escolha um pacote')).toBeDisabled();
});

test('after a package is refused, the reason and the current packages are shown', async () => {
  backend.on('POST', '/wallet/recharges', () => {
    // A status from 400 to 499 counts as a refusal, so the controller shows this text rather than
    // its general "unconfirmed" message.
    throw backend.refuse(409, 'RECHARGE_OFFER_CHANGED', 'Este pacote mudou.');
  });
  await button(/^Diamantes: 300/).click();
  // Replaced only after the choice, so the panel orders a package that the back-end no longer
  // offers. The reload after the refusal then brings the new list and keeps the error.
  backend.on('GET', '/recharge/catalog', () => ({
    packages: [offer('small', '400', '0')],
    simulationEnabled: true,
    paymentMethods: ['pix'],
  }));
  await button('Revisar · R$ 19,90').click();
  await button('Criar pedido de teste').click();
  await expect.element(button(/^Diamantes: 400/)).toBeVisible();
  await expect.element(page.getByText('Este pacote mudou.')).toBeVisible();
});

test('a chosen package survives many other pages', async () => {
  await button(/^Diamantes: 300/).click();
  for (let i = 0; i < 8; i++) void navigator.push({ name: `/${i}`, transition: 'none', render: () => `page ${i}` });
  // Waits until the pushed pages are really rendered before they are popped again.
  await expect.element(page.getByText('page 7')).toBeVisible();
  while (navigator.canPop) navigator.pop();
  await expect.element(button('Revisar · R$ 19,90')).toBeVisible();
});

test('on a phone in landscape, the price and the payment button stay visible', async () => {
  await page.viewport(640, 360);
  await button(/^Diamantes: 300/).click();
  await button('Revisar · R$ 19,90').click();
  // A ratio of 1 means that the whole element is in view, not just an edge of it.
  await expect.element(page.getByRole('dialog').getByText('R$ 19,90')).toBeInViewport({ ratio: 1 });
  await button('Voltar').click();
  // While the closed dialog fades out, its buttons are still in the document.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // The gateway makes the order external. The spread keeps the status "pending", without which
  // `readRechargeOrder` would drop the checkout address.
  order = { ...order, gateway: 'stripe', checkoutUrl: 'https://pay.example/1' };
  await buy();
  await expect.element(button('Abrir pagamento seguro')).toBeInViewport({ ratio: 1 });
});
