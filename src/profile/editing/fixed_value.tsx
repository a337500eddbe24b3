import Lock from '@mui/icons-material/LockOutlined';
import styles from './fixed_value.module.css';

interface FixedValueProps {
  /** Needed if the value alone isn't clear. */
  label?: string;
  value: string;
  hint: string;
}

/** A value of the user's profile that can't be changed here. */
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
