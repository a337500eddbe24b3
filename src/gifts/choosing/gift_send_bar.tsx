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

/** What one has, what the gift takes of it, and the button that sends it. */
export function GiftSendBar({ choice, onSent, onRecharge }: GiftSendBarProps) {
  const tr = useTr();
  const { balance, isTooDear, isLocked, hasGift } = useSelect(
    choice,
    ({ balance, isTooDear, isLocked, gift }) => ({ balance, isTooDear, isLocked, hasGift: gift !== undefined }),
    sameShallow,
  );
  return (
    <footer className={styles.bar}>
      <span className={styles.balance} data-short={isTooDear || undefined}>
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
    // By what the button said: another gift than the pending one must not leave because that has just been settled.
    if (await (isUnconfirmed ? choice.confirm() : choice.send())) onSent();
  };
  return (
    <Button
      className={styles.send}
      variant="contained"
      busy={sending}
      disabled={!canSend}
      // The second tap of a double tap on a gift was not meant for what has just come up under the finger.
      onClick={(event) => event.detail < 2 && void send()}
    >
      {label}
    </Button>
  );
}
