import Diamond from '@mui/icons-material/DiamondRounded';
import { useTr } from '../i18n/locale.ts';
import { diamondLabel } from '../widgets/money.ts';
import styles from './diamond_amount.module.css';

/** What something costs or somebody has, at a glance. */
export function DiamondAmount({ amount }: { amount: bigint }) {
  useTr();
  return (
    <span className={styles.amount}>
      <Diamond />
      {diamondLabel(amount)}
    </span>
  );
}
