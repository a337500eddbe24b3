import AddCircle from '@mui/icons-material/AddCircleRounded';
import { useTr } from '../../i18n/locale.ts';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { diamondLabel } from '../../widgets/money.ts';
import { DiamondAmount } from '../diamond_amount.tsx';
import type { GiftChoice } from './gift_choice.ts';
import styles from './gift_send_bar.module.css';
import { QuantityChoice } from './quantity_choice.tsx';

interface GiftSendBarProps {
  choice: GiftChoice;
  onSent: () => void;
  onRecharge?: () => void;
}

/** The balance, the price of the chosen gift and the send button. */
export function GiftSendBar({ choice, onSent, onRecharge }: GiftSendBarProps) {
  const tr = useTr();
  const { balance, isTooExpensive, isLocked, hasGift } = useSelect(
    choice,
    ({ balance, isTooExpensive, isLocked, gift }) => ({
      balance,
      isTooExpensive,
      isLocked,
      hasGift: gift !== undefined,
    }),
    sameShallow,
  );
  return (
    <footer className={styles.bar}>
      <span className={styles.balance} data-short={isTooExpensive || undefined}>
        <span className={styles.spoken}>{tr('Seu saldo')}</span>
        <DiamondAmount amount={balance} />
        {onRecharge && (
          <IconButton title={tr('Recarregar')} aria-label={tr('Recarregar')} disabled={isLocked} onClick={onRecharge}>
            <AddCircle />
          </IconButton>
        )}
      </span>
      {hasGift && (
        <div className={styles.sending}>
          <QuantityChoice choice={choice} />
          <SendButton choice={choice} onSent={onSent} />
        </div>
      )}
    </footer>
  );
}

function SendButton({ choice, onSent }: Pick<GiftSendBarProps, 'choice' | 'onSent'>) {
  const tr = useTr();
  const { sending, canSend, isUnconfirmed, cost, source } = useSelect(
    choice,
    ({ sending, canSend, isUnconfirmed, cost, source }) => ({ sending, canSend, isUnconfirmed, cost, source }),
    sameShallow,
  );
  const label = isUnconfirmed
    ? tr('Confirmar envio pendente')
    : source === 'inventory'
      ? tr('Enviar')
      : tr('Enviar · ◇ {0}', [diamondLabel(cost)]);
  const send = async () => {
    // Do what the label said. If the pending gift was settled just now, `confirm()` doesn't send the newly chosen one.
    if (await (isUnconfirmed ? choice.confirm() : choice.send())) onSent();
  };
  return (
    <Button className={styles.send} variant="contained" busy={sending} disabled={!canSend} onClick={() => void send()}>
      {label}
    </Button>
  );
}
