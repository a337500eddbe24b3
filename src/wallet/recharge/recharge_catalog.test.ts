import { expect, test } from 'vitest';
import { RechargeCatalog } from './recharge_catalog.ts';
import { countriesOf, currenciesOf, currencyAfterMove } from './recharge_markets.ts';
import { RechargePackage } from './recharge_package.ts';

const response = {
  simulationEnabled: true,
  localSimulation: true,
  paymentMethods: ['pix', 'google_play', 'own:pix', 7, 'pix'],
  gateways: [
    { gateway: 'cashfree', method: 'upi', label: 'UPI' },
    { gateway: 'cashfree', method: 'card', enabled: false },
  ],
};

test.each([
  { channel: 'web', changes: {}, methods: ['pix', 'google_play', 'cashfree:upi'] },
  { channel: 'web', changes: { simulationEnabled: false }, methods: ['cashfree:upi'] },
  { channel: 'android', changes: {}, methods: ['google_play'] },
  { channel: 'android', changes: { localSimulation: false }, methods: [] },
])('the payment methods on $channel with $changes are $methods', ({ channel, changes, methods }) => {
  expect(new RechargeCatalog({ ...response, ...changes }, channel).paymentMethods).toEqual(methods);
});

const price = (amountMinor: string) => ({ amountMinor, currency: 'BRL' });
const offer = { id: 'small', price: price('500') };
const paymentOptions = [
  { gateway: 'simulated', paymentMethod: 'pix' },
  { gateway: 'simulated', paymentMethod: 'pix', price: price('450') },
  { gateway: 'cashfree', paymentMethod: 'pix', price: price('470') },
];

test.each([
  { key: 'pix', options: paymentOptions, label: 'R$ 4,50' },
  { key: 'cashfree:pix', options: paymentOptions, label: 'R$ 4,70' },
  { key: 'card', options: paymentOptions, label: undefined },
  { key: undefined, options: [], label: undefined },
  { key: 'card', options: undefined, label: 'R$ 5,00' },
])('paid by $key, a package costs $label', ({ key, options, label }) => {
  const offered = new RechargePackage(options ? { ...offer, paymentOptions: options } : offer).forPayment(key);
  expect(offered?.priceLabel).toBe(label);
});

test('a country without the current currency gets one of its own', () => {
  const markets = [
    { country: 'BR', currency: 'BRL' },
    { country: 'PT', currency: 'EUR' },
    { country: 'pt', currency: 'GBP' },
    { country: '*', currency: 'USD' },
  ];
  expect(countriesOf(markets, 'MX')).toEqual(['MX', 'BR', 'PT']);
  expect(currenciesOf(markets, 'PT', 'BRL')).toEqual(['BRL', 'EUR', 'USD']);
  expect(currencyAfterMove(markets, 'PT', 'BRL')).toBe('EUR');
  expect(currencyAfterMove(markets, 'PT', 'USD')).toBe('USD');
  expect(currencyAfterMove([], 'PT', 'BRL')).toBe('BRL');
});
