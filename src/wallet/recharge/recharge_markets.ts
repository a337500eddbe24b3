import type { RechargeMarket } from './recharge_catalog.ts';

/** The countries to choose from. They always include the current one. */
export function countriesOf(markets: readonly RechargeMarket[], current: string): string[] {
  const codes = markets.map(({ country }) => country).filter((code) => /^[A-Z]{2}$/.test(code));
  return [...new Set([current, ...codes])];
}

/** The currencies of a country. They always include the current one. */
export function currenciesOf(markets: readonly RechargeMarket[], country: string, current: string): string[] {
  const codes = marketsIn(markets, country).map(({ currency }) => currency);
  return [...new Set([current, ...codes.filter((code) => /^[A-Z]{3}$/.test(code))])];
}

/** The currency after a change of country: the current one if it is available there. */
export function currencyAfterMove(markets: readonly RechargeMarket[], country: string, current: string): string {
  const offered = marketsIn(markets, country).map(({ currency }) => currency);
  return offered.length === 0 || offered.includes(current) ? current : offered[0]!;
}

function marketsIn(markets: readonly RechargeMarket[], country: string): RechargeMarket[] {
  return markets.filter((market) => market.country === country || market.country === '*');
}
