import type { RechargeMarket } from './recharge_catalog.ts';

/** The countries that one can choose; the present one is always among them, and the buyer's own where they can buy there. */
export function countriesOf(markets: readonly RechargeMarket[], current: string, home?: string): string[] {
  const own = home === undefined ? undefined : marketAtHome(markets, home);
  const codes = markets.map(({ country }) => country).filter((code) => /^[A-Z]{2}$/.test(code));
  return [...new Set([current, ...(own ? [own.country] : []), ...codes])];
}

/** The currencies of a country; the present one is always among them. */
export function currenciesOf(markets: readonly RechargeMarket[], country: string, current: string): string[] {
  const codes = marketsIn(markets, country).map(({ currency }) => currency);
  return [...new Set([current, ...codes.filter((code) => /^[A-Z]{3}$/.test(code))])];
}

/** What one pays with after a change to another country: the same as before, where that has it. */
export function currencyAfterMove(markets: readonly RechargeMarket[], country: string, current: string): string {
  const offered = marketsIn(markets, country).map(({ currency }) => currency);
  return offered.length === 0 || offered.includes(current) ? current : offered[0]!;
}

/** What somebody from this country pays with there; none where nothing is sold. */
export function marketAtHome(markets: readonly RechargeMarket[], home: string): RechargeMarket | undefined {
  const market = markets.find(({ country }) => country === home) ?? markets.find(({ country }) => country === '*');
  return market && { country: home, currency: market.currency };
}

function marketsIn(markets: readonly RechargeMarket[], country: string): RechargeMarket[] {
  return markets.filter((market) => market.country === country || market.country === '*');
}
