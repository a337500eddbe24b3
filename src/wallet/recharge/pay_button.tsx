import OpenInNew from '@mui/icons-material/OpenInNewRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import { tr, useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { checkoutAddress, openCheckout } from './checkout.ts';
import styles from './pay_button.module.css';
import type { RechargeController } from './recharge_controller.ts';
import type { RechargePackage } from './recharge_package.ts';

interface RechargeActionProps {
  controller: RechargeController;
  chosen: RechargePackage | undefined;
  onReview: () => void;
}

/** What there is to do next, always in sight: to pay on the page of a gateway, and the step that the panel itself takes. */
export function RechargeAction(props: RechargeActionProps) {
  const tr = useTr();
  const checkout = useSelect(props.controller, ({ order }) => order?.checkoutUrl);
  return (
    <div className={styles.actions}>
      {checkout !== undefined && (
        <Button variant="outlined" className={styles.pay} startIcon={<OpenInNew />} onClick={() => pay(checkout)}>
          {tr('Abrir pagamento seguro')}
        </Button>
      )}
      <PanelAction {...props} />
    </div>
  );
}

function pay(checkout: string): void {
  const address = checkoutAddress(checkout);
  if (address !== undefined && !openCheckout(address)) {
    showSnackBar(tr('Não foi possível abrir o pagamento. Tente novamente.'));
  }
}

/** To review what was chosen or, until an order is settled, to ask what became of it. */
function PanelAction({ controller, chosen, onReview }: RechargeActionProps) {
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
