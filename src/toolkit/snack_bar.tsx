import { Button, Snackbar } from '@mui/material';
import { useState } from 'react';
import { ValueNotifier } from './notifier.ts';
import styles from './snack_bar.module.css';
import { useSelect } from './use_select.ts';

interface SnackBarAction {
  label: string;
  onPress: () => void;
}
interface Message {
  text: string;
  action?: SnackBarAction;
}

const waiting = new ValueNotifier<readonly Message[]>([]);

/** Shows a short message over everything. Messages take turns; one that is already waiting is not added again. */
export function showSnackBar(text: string, { action }: { action?: SnackBarAction } = {}): void {
  if (waiting.value.some((message) => message.text === text)) return;
  waiting.value = [...waiting.value, { text, action }];
}

export function SnackBarHost() {
  const message = useSelect(waiting, (waiting) => waiting.value[0]);
  const hurried = useSelect(waiting, (waiting) => waiting.value.length > 1);
  const [closed, setClosed] = useState<Message>();
  if (!message) return null;
  const close = () => setClosed(message);
  return (
    <Snackbar
      key={message.text}
      className={styles.bar}
      anchorOrigin={{ vertical: 'bottom', horizontal: 'center' }}
      open={message !== closed}
      message={message.text}
      autoHideDuration={hurried ? 2000 : 4000}
      onClose={(_, reason) => reason !== 'clickaway' && close()}
      slotProps={{
        transition: {
          onExited: () => {
            waiting.value = waiting.value.slice(1);
          },
        },
      }}
      action={
        message.action && (
          <Button
            size="small"
            onClick={() => {
              close();
              message.action?.onPress();
            }}
          >
            {message.action.label}
          </Button>
        )
      }
    />
  );
}
