import Refresh from '@mui/icons-material/RefreshRounded';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import styles from './recharge_action.module.css';
import type { RechargeController } from './recharge_controller.ts';
import type { RechargePackage } from './recharge_package.ts';

interface RechargeActionProps {
  controller: RechargeController;
  chosen: RechargePackage | undefined;
  onReview: () => void;
}

/** The next step: to review what was chosen or, until an order is settled, to ask what became of it. */
export function RechargeAction({ controller, chosen, onReview }: RechargeActionProps) {
  const tr = useTr();
  const { attempt, awaitingPayment, resolving, isLocked, canPurchase } = useSelect(
    controller,
    ({ attempt, awaitingPayment, resolving, isLocked, canPurchase }) => ({
      attempt,
      awaitingPayment,
      resolving,
      isLocked,
      canPurchase,
    }),
    sameShallow,
  );
  if (!attempt) {
    return (
      <Button
        variant="contained"
        className={styles.action}
        data-testid="recharge-primary-action"
        disabled={!chosen || isLocked || !canPurchase}
        onClick={onReview}
      >
        {chosen ? tr('Revisar · {0}', [chosen.priceLabel]) : tr('Escolha um pacote')}
      </Button>
    );
  }
  const question = attempt.isExternal ? tr('Verificar pagamento') : tr('Consultar pagamento de teste');
  return (
    <Button
      variant="contained"
      className={styles.action}
      data-testid="recharge-primary-action"
      startIcon={resolving ? <Spinner size={16} color="inherit" /> : <Refresh />}
      disabled={resolving}
      // An order that waits for its payment is only looked up; one that never arrived is sent again, under its own key.
      onClick={() => void controller.resolve(!awaitingPayment)}
    >
      {awaitingPayment ? question : tr('Verificar minha recarga')}
    </Button>
  );
}
