import Lock from '@mui/icons-material/LockOutlined';
import styles from './fixed_value.module.css';

interface FixedValueProps {
  /** What it is, where the value alone doesn't say so. */
  label?: string;
  value: string;
  hint: string;
}

/** Something about oneself that nobody changes here. */
export function FixedValue({ label, value, hint }: FixedValueProps) {
  return (
    <div className={styles.box}>
      <Lock className={styles.lock} />
      <p className={styles.texts}>
        {label && <span className={styles.label}>{label}</span>}
        <strong className={styles.value}>{value}</strong>
        <span className={styles.hint}>{hint}</span>
      </p>
    </div>
  );
}
