import ReceiptLong from '@mui/icons-material/ReceiptLongRounded';
import { shortDate } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { useKeptState } from '../../toolkit/kept_state.ts';
import { ChoiceChips } from '../../widgets/choice.tsx';
import styles from './wallet_list.module.css';
import { type Movement, unitLabel, type WalletResponse, type WalletUnit } from './wallet_response.ts';

/** Labels of movements that come without a reason. Source texts. */
const defaultReasons: Record<WalletUnit, string> = { diamonds: 'Ajuste de saldo', coins: 'Presente recebido' };

export function WalletHistory({ movements }: { movements: WalletResponse['movements'] }) {
  const tr = useTr();
  const [unit, setUnit] = useKeptState<WalletUnit>('unit', 'diamonds');
  const shown = movements[unit];
  return (
    <div className={styles.history}>
      <ChoiceChips
        label={tr('Histórico')}
        options={[
          ['diamonds', tr('Diamantes')],
          ['coins', 'OrvikCoin'],
        ]}
        current={unit}
        testId="wallet-history"
        onChoose={setUnit}
      />
      <div className={styles.surface}>
        {shown.length === 0 ? (
          <p className={styles.empty}>
            <ReceiptLong />
            {tr('Ainda não há movimentações.')}
          </p>
        ) : (
          <ul className={styles.list}>
            {shown.map((movement, index) => (
              <li key={index} className={styles.row}>
                <MovementRow movement={movement} unit={unit} />
              </li>
            ))}
          </ul>
        )}
      </div>
    </div>
  );
}

function MovementRow({
  movement: { reason, amount, balanceAfter, at },
  unit,
}: {
  movement: Movement;
  unit: WalletUnit;
}) {
  const tr = useTr();
  const sign = amount.startsWith('-') ? '' : '+';
  return (
    <div className={styles.movement}>
      <bdi className={styles.reason}>{reason ?? tr(defaultReasons[unit])}</bdi>
      <span className={styles.amount} data-unit={unit}>
        <bdi>
          {sign}
          {unitLabel(unit, amount)}
        </bdi>
      </span>
      <span className={styles.detail}>{shortDate(at)}</span>
      {balanceAfter !== undefined && (
        <span className={`${styles.detail} ${styles.after}`}>
          {tr('Saldo após: {0}', [unitLabel(unit, balanceAfter)])}
        </span>
      )}
    </div>
  );
}
