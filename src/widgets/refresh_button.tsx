import Refresh from '@mui/icons-material/RefreshRounded';
import { Tooltip } from '@mui/material';
import { IconButton } from '../toolkit/button.tsx';
import styles from './refresh_button.module.css';

interface RefreshButtonProps {
  /** Already translated. */
  label: string;
  busy: boolean;
  onRefresh: () => void;
}

/** Refreshes a list. The icon turns only while a load takes long, not during quick polls. */
export function RefreshButton({ label, busy, onRefresh }: RefreshButtonProps) {
  return (
    <Tooltip title={label}>
      <span className={styles.place}>
        <IconButton className={styles.button} aria-label={label} disabled={busy} onClick={onRefresh}>
          <Refresh />
        </IconButton>
      </span>
    </Tooltip>
  );
}
