/*
 * Opens a dialog that shows an order and resolves with the user's answer. Unlike
 * `confirmPurchase`, it doesn't look at the balance, so the caller has to deal with a lack of
 * diamonds.
 */
import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { useTr } from '../i18n/locale.ts';
import { SessionOnly } from '../session/session_only.tsx';
import { Button } from '../toolkit/button.tsx';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';
import styles from './confirm_order.module.css';

/** What is ordered, in the language of the moment. */
type Describe = () => { title: string; text: string };

/** Asks once more before diamonds are spent. */
export function confirmOrder(navigator: PageNavigator, describe: Describe): Promise<boolean | undefined> {
  // The result can also be undefined, when the dialog goes away without an answer. Callers should
  // go on only if it is true.
  return showOrvikDialog<boolean>(navigator, (route) => (
    <SessionOnly>
      <OrderQuestion describe={describe} onAnswer={(agreed) => route.close(agreed)} />
    </SessionOnly>
  ));
}

function OrderQuestion({ describe, onAnswer }: { describe: Describe; onAnswer: (agreed: boolean) => void }) {
  const tr = useTr();
  // Called during rendering, not once beforehand, so that a render after a change of language gets
  // new texts.
  const { title, text } = describe();
  return (
    <>
      <DialogTitle>{title}</DialogTitle>
      <DialogContent className={styles.offer}>{text}</DialogContent>
      <DialogActions>
        <Button onClick={() => onAnswer(false)}>{tr('Cancelar')}</Button>
        <Button variant="contained" onClick={() => onAnswer(true)}>
          {tr('Confirmar')}
        </Button>
      </DialogActions>
    </>
  );
}
