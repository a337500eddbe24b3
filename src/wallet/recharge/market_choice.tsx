/*
 * Lets the user change the market of the recharge catalog. The current country, currency and
 * markets come from the controller, and a choice goes back to it as a request for another catalog,
 * so no copy of the market is kept here.
 */
import { lookUp } from '../../data/look_up.ts';
import { OrvikLocale, tr, useTr } from '../../i18n/locale.ts';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { ChoiceField } from './choice_field.tsx';
import styles from './market_choice.module.css';
import type { RechargeController } from './recharge_controller.ts';
import { countriesOf, currenciesOf, currencyAfterMove } from './recharge_markets.ts';

interface MarketChoiceProps {
  controller: RechargeController;
  publicId: string;
  onChange: () => void;
}

/** Shows which account receives the diamonds, and lets the user choose country and currency. */
export function MarketChoice({ controller, publicId, onChange }: MarketChoiceProps) {
  const tr = useTr();
  // The selector builds a new object each time, so it is compared by its fields with sameShallow.
  const { country, currency, markets, isLocked } = useSelect(
    controller,
    ({ country, currency, catalog, isLocked }) => ({ country, currency, markets: catalog.markets, isLocked }),
    sameShallow,
  );
  // The parent is told before the load starts, not when it ends. A change of currency passes no
  // country; a change of country also passes the currency that currencyAfterMove picks for it.
  const move = (market: { country?: string; currency: string }) => {
    onChange();
    void controller.loadCatalog(market);
  };
  return (
    <div className={styles.row}>
      <span className={styles.id}>{tr('ID {0}', [publicId])}</span>
      <ChoiceField
        label={tr('País')}
        value={country}
        options={countriesOf(markets, country)}
        nameOf={countryName}
        disabled={isLocked}
        onChoose={(country) => move({ country, currency: currencyAfterMove(markets, country, currency) })}
      />
      <ChoiceField
        label={tr('Moeda')}
        value={currency}
        options={currenciesOf(markets, country, currency)}
        disabled={isLocked}
        onChoose={(currency) => move({ currency })}
      />
    </div>
  );
}

function countryName(code: string): string {
  const names: Record<string, string> = {
    BR: tr('Brasil'),
    US: tr('Estados Unidos'),
    ES: tr('Espanha'),
    PT: tr('Portugal'),
    MX: tr('México'),
    AR: tr('Argentina'),
    JP: tr('Japão'),
  };
  // Intl.DisplayNames throws a RangeError for malformed region codes, so something like "BRA" is
  // returned unchanged. "JP" is found in the table above, and "FR" gets its name from Intl.
  if (!/^[A-Z]{2}$/.test(code)) return code;
  return lookUp(names, code) ?? new Intl.DisplayNames(OrvikLocale.instance.code, { type: 'region' }).of(code) ?? code;
}
