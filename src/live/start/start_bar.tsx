import type { ReactNode } from 'react';
import { Button } from '../../toolkit/button.tsx';
import { InfoNotice } from '../../widgets/cards_and_notices.tsx';
import type { LivePreparation } from './live_preparation.ts';
import { startFrom } from './preparation_form.tsx';
import { RunningLive } from './running_live.tsx';
import styles from './start_bar.module.css';

interface StartBarProps {
  preparation: LivePreparation;
  /** Why the start failed. Translated, and shown right above the button. */
  error: string | undefined;
  icon: ReactNode;
  /** This and `startingLabel` are translated. */
  label: string;
  startingLabel: string;
  starting: boolean;
  disabled: boolean;
}

/** The start button. It stays visible at the bottom while the form scrolls. */
export function StartBar({ preparation, error, icon, label, startingLabel, starting, disabled }: StartBarProps) {
  return (
    <div className={styles.bar}>
      {error !== undefined && <InfoNotice text={error} error />}
      <RunningLive preparation={preparation} />
      <Button
        variant="contained"
        fullWidth
        className={styles.start}
        startIcon={!starting && icon}
        busy={starting}
        busyLabel={startingLabel}
        disabled={disabled}
        onClick={({ currentTarget }) => void startFrom(currentTarget, preparation)}
      >
        {label}
      </Button>
    </div>
  );
}
