/*
 * A form that turns coins into dollars. The typed text lives in `payouts`, not here, so the field
 * and the button for the whole balance write to the same place. That button swaps the point for
 * the language's separator: "12.5" becomes "12,5" where a comma is used. Submitting goes through a
 * confirmation first.
 */
import type { FormEvent } from 'react';
import { localizedDecimalSeparator } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { orvikCoinLabel } from '../../widgets/money.ts';
import { confirmPayout } from './confirm_conversion_or_withdrawal.tsx';
import { AmountField, focusProblem } from './payout_field.tsx';
import type { PayoutSnapshot } from './payout_response.ts';
import type { Payouts } from './payouts.ts';
import styles from './withdrawals_screen.module.css';

interface CardProps {
  payouts: Payouts;
  snapshot: PayoutSnapshot;
}

/** Converts coins to dollars. */
export function ConvertCard({ payouts, snapshot: { coins, isOpen } }: CardProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const busy = useSelect(payouts, (payouts) => payouts.busy);
  const submit = (event: FormEvent<HTMLFormElement>) => {
    // Otherwise the browser would submit the form itself and reload the page.
    event.preventDefault();
    // An amount above the balance is marked while it is typed, so the mark is already in the DOM.
    // `submit` returns silently in that case, and the focus is what leads the user to the problem.
    focusProblem(event.currentTarget);
    // `submit` builds the payout from the fields and calls this back with it. Only an answer of
    // true sends it.
    void payouts.submit('conversion', (payout) => confirmPayout(navigator, payout));
  };
  return (
    <form className={styles.form} onSubmit={submit} noValidate>
      <div>
        <h2>{tr('Transforme seus ganhos')}</h2>
        <p className={styles.note}>{tr('Transfira Orvik para seu saldo em dólares.')}</p>
      </div>
      <AmountField
        payouts={payouts}
        field="coins"
        label={tr('Quantidade de Orvik')}
        available={`${orvikCoinLabel(coins)} Orvik`}
      />
      <div className={styles.actions}>
        <Button
          size="small"
          disabled={busy}
          onClick={() => payouts.edit('coins', (coins ?? '').replace('.', localizedDecimalSeparator()))}
        >
          {tr('Usar saldo total')}
        </Button>
        <Button type="submit" variant="contained" busy={busy} disabled={!isOpen}>
          {tr('Revisar conversão')}
        </Button>
      </div>
      <p className={styles.note}>{tr('As frações são preservadas. Converter não utiliza o limite de saque.')}</p>
    </form>
  );
}
