import OpenInNew from '@mui/icons-material/OpenInNewRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import { tr, useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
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

/** The next steps, always visible: a link to the gateway's payment page, and the panel's own button. */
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

/** Reviews the chosen package or, while an order is open, checks its status. */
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
  const label = awaitingPayment ? question : tr('Verificar minha recarga');
  return (
    <Button
      variant="contained"
      data-testid="recharge-primary-action"
      startIcon={!resolving && <Refresh />}
      busy={resolving}
      // Stays readable, because the order is also looked up every few seconds without a tap.
      busyLabel={label}
      // An order that waits for its payment is only looked up. An order that never arrived is sent again, with the same
      // idempotency key.
      onClick={() => void controller.resolve(!awaitingPayment)}
    >
      {label}
    </Button>
  );
}
