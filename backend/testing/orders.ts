import { randomUUID } from 'node:crypto';

/** The body of a request that gives a rose in a live. */
export const giftOrder = (details: object = {}) => ({
  giftId: 'rose',
  giftRevision: 1,
  quantity: 1,
  idempotencyKey: randomUUID(),
  ...details,
});

/** The body of a request that buys 300 diamonds, which are credited at once. */
export const rechargeOrder = (details: object = {}) => ({
  packageId: 'diamonds-300',
  revision: 1,
  country: 'BR',
  currency: 'BRL',
  channel: 'web',
  paymentMethod: 'card',
  gateway: 'simulated',
  requestKey: randomUUID(),
  ...details,
});
