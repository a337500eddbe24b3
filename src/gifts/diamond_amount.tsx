import Diamond from '@mui/icons-material/DiamondRounded';
import { useTr } from '../i18n/locale.ts';
import { diamondLabel } from '../widgets/money.ts';
import styles from './diamond_amount.module.css';

/** A number of diamonds with their icon. */
export function DiamondAmount({ amount }: { amount: bigint }) {
  useTr();
  return (
    <span className={styles.amount}>
      <Diamond />
      {diamondLabel(amount)}
    </span>
  );
}
