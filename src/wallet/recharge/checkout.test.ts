/*
 * Checks which payment addresses checkoutAddress accepts, depending on the host that the app runs
 * on.
 */
import { expect, test } from 'vitest';
import { checkoutAddress } from './checkout.ts';

// 127.0.0.1.pay.example merely begins like a loopback address; the pattern must match the whole
// host, so it is refused.
test.each([
  { address: 'https://pay.example/1', app: 'orvik.live', opens: true },
  { address: 'http://pay.example/1', app: 'orvik.live', opens: false },
  { address: 'http://localhost:4420/checkout/1', app: 'localhost', opens: true },
  { address: 'http://localhost:4420/checkout/1', app: 'orvik.live', opens: false },
  { address: 'http://127.0.0.1.pay.example/1', app: 'localhost', opens: false },
  { address: 'javascript:alert(1)', app: 'localhost', opens: false },
  { address: 'pay', app: 'localhost', opens: false },
])('an app on $app opens $address for a payment: $opens', ({ address, app, opens }) => {
  expect(checkoutAddress(address, app) !== undefined).toBe(opens);
});
