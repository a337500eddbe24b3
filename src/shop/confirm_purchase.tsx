import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { tr, useTr } from '../i18n/locale.ts';
import { SessionOnly } from '../session/session_only.tsx';
import { Button } from '../toolkit/button.tsx';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { openRecharge } from '../wallet/recharge/open_recharge.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';
import { missingDiamonds } from '../widgets/money.ts';
import styles from './confirm_purchase.module.css';
import type { Funds } from './funds.ts';

/** Describes the order in the current language. */
type Describe = () => { title: string; text: string };

type Answer = 'agreed' | 'recharge' | 'cancelled';

/**
 * Asks the user to confirm before diamonds are spent. If the balance is too low, the dialog says how many are missing
 * and leads to the recharge panel. In that case it returns false: after the recharge, the user starts the purchase
 * again.
 */
export async function confirmPurchase(navigator: PageNavigator, funds: Funds, describe: Describe): Promise<boolean> {
  // Refreshes only if there seem to be enough diamonds. In the other case, the recharge button could turn into the
  // confirming one just as the user taps it.
  if (funds.missing === 0n) void funds.refresh();
  const answer = await showOrvikDialog<Answer>(navigator, (route) => (
    <SessionOnly>
      <PurchaseQuestion funds={funds} describe={describe} onAnswer={(answer) => route.close(answer)} />
    </SessionOnly>
  ));
  if (answer === 'recharge') await rechargeFor(navigator, funds);
  return answer === 'agreed';
}

/** Opens the recharge panel until the balance is sufficient. Then it closes by itself. */
export async function rechargeFor(navigator: PageNavigator, funds: Funds): Promise<void> {
  void funds.refresh();
  await openRecharge(navigator, {
    closeButton: true,
    onCredited: async (close) => {
      await funds.refresh();
      if (funds.missing > 0n) return;
      close();
      showSnackBar(tr('Recarga confirmada. Diamantes adicionados à sua carteira.'));
    },
  });
}

interface PurchaseQuestionProps {
  funds: Funds;
  describe: Describe;
  onAnswer: (answer: Answer) => void;
}

function PurchaseQuestion({ funds, describe, onAnswer }: PurchaseQuestionProps) {
  const tr = useTr();
  const missing = useSelect(funds, ({ missing }) => missing);
  // Some descriptions contain the balance.
  useSelect(funds, ({ balance }) => balance);
  const { title, text } = describe();
  return (
    <>
      <DialogTitle>{title}</DialogTitle>
      <DialogContent className={styles.offer}>
        {text}
        {missing > 0n && (
          <p className={styles.missing} role="alert">
            {missingDiamonds(missing)}
          </p>
        )}
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onAnswer('cancelled')}>{tr('Cancelar')}</Button>
        {missing > 0n ? (
          <Button variant="contained" onClick={() => onAnswer('recharge')}>
            {tr('Recarregar')}
          </Button>
        ) : (
          <Button variant="contained" onClick={() => onAnswer('agreed')}>
            {tr('Confirmar')}
          </Button>
        )}
      </DialogActions>
    </>
  );
}
