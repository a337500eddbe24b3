import { phrase, type Text } from '../i18n/phrases.ts';

/** Amounts in the currency's smallest unit, in the order of `packages`. */
interface PriceList {
  exponent: number;
  amounts: number[];
}

export interface Market {
  /** `*` means any country. */
  country: string;
  currency: string;
  /** Payment methods that are simulated here, without a provider. */
  simulated: string[];
  gateways: string[];
}

export interface Price {
  amountMinor: string;
  currency: string;
  currencyExponent: number;
  country: string;
  channel: string;
}

export interface PaymentOption {
  gateway: string;
  paymentMethod: string;
  price: Price;
}

export interface Offer {
  id: string;
  revision: number;
  baseDiamonds: string;
  bonusDiamonds: string;
  totalDiamonds: string;
  price: Price;
  /** The ways to pay, if the price depends on them. */
  paymentOptions?: PaymentOption[];
}

export const packages = [
  { id: 'diamonds-60', base: 60, bonus: 0 },
  { id: 'diamonds-300', base: 300, bonus: 15 },
  { id: 'diamonds-680', base: 680, bonus: 50 },
  { id: 'diamonds-1280', base: 1280, bonus: 120 },
  { id: 'diamonds-3280', base: 3280, bonus: 400 },
  { id: 'diamonds-6480', base: 6480, bonus: 980 },
  { id: 'diamonds-13000', base: 13_000, bonus: 2200 },
  { id: 'diamonds-26000', base: 26_000, bonus: 5000 },
  { id: 'diamonds-65000', base: 65_000, bonus: 14_000 },
];

const priceLists: Record<string, PriceList> = {
  BRL: { exponent: 2, amounts: [490, 1990, 4490, 8490, 21_490, 41_990, 82_990, 164_990, 399_990] },
  USD: { exponent: 2, amounts: [99, 399, 899, 1699, 4299, 8399, 16_499, 32_999, 79_999] },
  EUR: { exponent: 2, amounts: [99, 399, 899, 1599, 3999, 7899, 15_499, 30_999, 74_999] },
  MXN: { exponent: 2, amounts: [1900, 7900, 16_900, 31_900, 80_900, 157_900, 309_900, 619_900, 1_499_900] },
  INR: { exponent: 2, amounts: [8500, 33_900, 75_900, 142_900, 359_900, 699_900, 1_389_900, 2_779_900, 6_699_900] },
  JPY: { exponent: 0, amounts: [150, 600, 1350, 2500, 6400, 12_500, 24_800, 49_500, 119_800] },
};

const markets: Market[] = [
  {
    country: 'BR',
    currency: 'BRL',
    simulated: ['pix', 'card', 'boleto', 'paypal'],
    gateways: ['sandbox:pix', 'sandbox:card'],
  },
  { country: 'PT', currency: 'EUR', simulated: ['card', 'paypal'], gateways: ['sandbox:card'] },
  { country: 'ES', currency: 'EUR', simulated: ['card', 'paypal'], gateways: ['sandbox:card'] },
  { country: 'MX', currency: 'MXN', simulated: ['card', 'paypal'], gateways: ['sandbox:card'] },
  { country: 'JP', currency: 'JPY', simulated: ['card'], gateways: ['sandbox:card'] },
  { country: 'IN', currency: 'INR', simulated: ['card'], gateways: ['cashfree:upi'] },
  { country: '*', currency: 'USD', simulated: ['card', 'paypal'], gateways: ['sandbox:card'] },
];

export const gatewayLabels: Record<string, Text> = {
  'sandbox:pix': phrase('Pix · Caixa de testes'),
  'sandbox:card': phrase('Cartão · Caixa de testes'),
  'cashfree:upi': 'UPI · Cashfree',
};

export const availableMarkets = markets.map(({ country, currency }) => ({ country, currency }));
/** In cents. A boleto's bank fee is higher than the price of the smallest packages. */
const minBoletoCents = 1000;
const pixDiscountPercent = 5;

export function marketOf(country: string, currency: string): Market | undefined {
  return markets.find((market) => market.currency === currency && [country, '*'].includes(market.country));
}

const reduced = (amount: number, percent: number) => Math.floor((amount * (100 - percent)) / 100);

/** `discount` is in percent. */
export function offersIn(market: Market, channel: string, revision: number, discount = 0): Offer[] {
  const { currency, country } = market;
  const { exponent, amounts } = priceLists[currency]!;
  return packages.map(({ id, base, bonus }, index) => {
    const amount = reduced(amounts[index]!, discount);
    const priceOf = (amountMinor: number): Price => ({
      amountMinor: `${amountMinor}`,
      currency,
      currencyExponent: exponent,
      country,
      channel,
    });
    const offer = {
      id,
      revision,
      baseDiamonds: `${base}`,
      bonusDiamonds: `${bonus}`,
      totalDiamonds: `${base + bonus}`,
      price: priceOf(amount),
    };
    if (channel !== 'web' || country !== 'BR') return offer;
    const paymentOptions = [...market.simulated.map((method) => `simulated:${method}`), ...market.gateways].flatMap(
      (name) => {
        const [gateway = '', paymentMethod = ''] = name.split(':');
        if (paymentMethod === 'boleto' && amount < minBoletoCents) return [];
        const price = priceOf(paymentMethod === 'pix' ? reduced(amount, pixDiscountPercent) : amount);
        return [{ gateway, paymentMethod, price }];
      },
    );
    return { ...offer, paymentOptions };
  });
}
