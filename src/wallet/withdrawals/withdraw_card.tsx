import Lock from '@mui/icons-material/LockRounded';
import type { FormEvent, ReactNode } from 'react';
import { tr, useTr } from '../../i18n/locale.ts';
import { Button, PressArea } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import choiceStyles from '../../widgets/choice.module.css';
import { ChoiceChips } from '../../widgets/choice.tsx';
import { orvikCoinLabel } from '../../widgets/money.ts';
import { confirmPayout } from './confirm_conversion_or_withdrawal.tsx';
import { AmountField, focusProblem, PayoutField } from './payout_field.tsx';
import { centsLabel, methodNames, resetLabel } from './payout_labels.ts';
import type { PayoutSnapshot } from './payout_response.ts';
import { typedDollars } from './payout_rules.ts';
import type { Payouts } from './payouts.ts';
import styles from './withdrawals_screen.module.css';

interface CardProps {
  payouts: Payouts;
  snapshot: PayoutSnapshot;
}

/** Withdraws money in two steps: first the amount, then the recipient. */
export function WithdrawCard({ payouts, snapshot }: CardProps) {
  const chosenCents = useSelect(payouts, (payouts) => payouts.chosenCents);
  if (snapshot.isFrozen) return <Frozen />;
  if (chosenCents === undefined) return <AmountStep payouts={payouts} snapshot={snapshot} />;
  return <RecipientStep payouts={payouts} snapshot={snapshot} chosenCents={chosenCents} />;
}

function Frozen() {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <div className={styles.frozen}>
      <Lock />
      <p>{tr('Sua carteira de saques está congelada.')}</p>
      <Button onClick={() => void navigator.open('/suporte')}>{tr('Entrar em contato com o suporte')}</Button>
    </div>
  );
}

function periodWord(period: string | undefined): string {
  if (period === 'week') return tr('semana');
  return period === 'month' ? tr('mês') : tr('dia');
}

function AmountStep({ payouts, snapshot }: CardProps) {
  const tr = useTr();
  const busy = useSelect(payouts, (payouts) => payouts.busy);
  const { period, presets, minimumCents, maximumCents, mustWait, mayRequest, timezone } = snapshot;
  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    focusProblem(event.currentTarget);
    payouts.chooseAmount();
  };
  return (
    <form className={styles.form} onSubmit={submit} noValidate>
      <StepHeading title={tr('Quanto deseja sacar?')} step={tr('1 de 2')}>
        {tr('Uma solicitação por {0} · até {1}', [periodWord(period), centsLabel(maximumCents)])}
      </StepHeading>
      {presets.length > 0 && (
        <div className={choiceStyles.chips}>
          {presets.map((cents) => (
            <PressArea
              key={String(cents)}
              className={choiceStyles.chip}
              disabled={busy}
              onClick={() => payouts.edit('dollars', typedDollars(cents))}
            >
              {centsLabel(cents)}
            </PressArea>
          ))}
        </div>
      )}
      <AmountField
        payouts={payouts}
        field="dollars"
        label={tr('Valor personalizado · USD')}
        available={tr('US$ {0}', [orvikCoinLabel(snapshot.available)])}
      />
      {mustWait && (
        <p className={styles.note}>{tr('Próxima solicitação: {0} (seu horário).', [resetLabel(snapshot.nextReset)])}</p>
      )}
      <Button type="submit" variant="contained" fullWidth disabled={busy || !mayRequest}>
        {tr('Continuar')}
      </Button>
      <p className={styles.note}>
        {tr('Mínimo {0}. Reinício: {1} · {2}.', [
          centsLabel(minimumCents),
          resetLabel(snapshot.nextReset, timezone),
          timezone,
        ])}
      </p>
    </form>
  );
}

function RecipientStep({ payouts, snapshot, chosenCents }: CardProps & { chosenCents: string }) {
  const tr = useTr();
  const navigator = useNavigator();
  const busy = useSelect(payouts, (payouts) => payouts.busy);
  const method = useSelect(payouts, (payouts) => payouts.method);
  const { methods, mayRequest } = snapshot;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void payouts.submit('withdrawal', (payout) => confirmPayout(navigator, payout));
  };
  return (
    <form className={styles.form} onSubmit={submit} noValidate>
      <StepHeading title={tr('Onde receber')} step={tr('2 de 2')} />
      <div className={styles.chosen}>
        <strong>{centsLabel(chosenCents)}</strong>
        <Button onClick={() => payouts.changeAmount()}>{tr('Alterar valor')}</Button>
      </div>
      <ChoiceChips
        label={tr('Onde receber')}
        options={methods.map((method) => [method, method === 'pix' ? tr('Pix') : methodNames.paypal])}
        current={method}
        disabled={busy}
        onChoose={(method) => payouts.chooseMethod(method)}
      />
      <PayoutField payouts={payouts} field="name" label={tr('Nome do titular')} />
      <PayoutField
        payouts={payouts}
        field="key"
        label={method === 'pix' ? tr('Chave Pix') : tr('E-mail da conta PayPal')}
      />
      <Button
        type="submit"
        variant="contained"
        fullWidth
        busy={busy}
        disabled={!mayRequest || !methods.includes(method)}
      >
        {tr('Revisar saque')}
      </Button>
    </form>
  );
}

function StepHeading({ title, step, children }: { title: string; step: string; children?: ReactNode }) {
  return (
    <div>
      <div className={styles.step}>
        <h2>{title}</h2>
        <span>{step}</span>
      </div>
      {children && <p className={styles.note}>{children}</p>}
    </div>
  );
}
