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

/** What is ordered, in the language of the moment. */
type Describe = () => { title: string; text: string };

type Answer = 'agreed' | 'recharge' | 'cancelled';

/**
 * Asks once more before diamonds are spent. Where some are missing it says how many, and leads to where they are sold;
 * afterwards the person is back where they wanted something, and has agreed to nothing yet.
 */
export async function confirmPurchase(navigator: PageNavigator, funds: Funds, describe: Describe): Promise<boolean> {
  // Something may have been bought elsewhere since. The other way round, the button that sells diamonds would become the
  // one that spends them, under a finger that is on its way.
  if (funds.missing === 0n) void funds.refresh();
  const answer = await showOrvikDialog<Answer>(navigator, (route) => (
    <SessionOnly>
      <PurchaseQuestion funds={funds} describe={describe} onAnswer={(answer) => route.close(answer)} />
    </SessionOnly>
  ));
  if (answer === 'recharge') await rechargeFor(navigator, funds);
  return answer === 'agreed';
}

/** Sells the diamonds that are missing for something. Closes by itself as soon as there are enough. */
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
  // Its balance is part of some descriptions.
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
