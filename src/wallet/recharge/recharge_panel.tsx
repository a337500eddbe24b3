import Close from '@mui/icons-material/CloseRounded';
import ReceiptLong from '@mui/icons-material/ReceiptLongRounded';
import { useEffect, useEffectEvent, useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { useShownOnPage } from '../../session/outcome_snack_bar.ts';
import { IconButton } from '../../toolkit/button.tsx';
import { showDialog } from '../../toolkit/dialogs.tsx';
import { useKeptState } from '../../toolkit/kept_state.ts';
import { useOwnPopups } from '../../toolkit/use_own_popups.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { StoreRechargePanel } from '../app_store/store_recharge_panel.tsx';
import { MarketChoice } from './market_choice.tsx';
import { OrderHistory } from './order_history.tsx';
import { PackageList } from './package_list.tsx';
import { RechargeAction } from './pay_button.tsx';
import { PaymentDetails } from './payment_details.tsx';
import type { RechargeController } from './recharge_controller.ts';
import styles from './recharge_panel.module.css';
import { RechargeReview } from './review_recharge.tsx';
import { useOrderPolling } from './use_order_polling.ts';

interface RechargePanelProps {
  /** Created and disposed by the component that shows the panel; see `useRecharge`. */
  controller: RechargeController;
  /** Called once for each credited recharge. */
  onCredited: () => void;
  /** If set, there is a close button. */
  onClose?: () => void;
}

/** Sells diamonds, either through the device's store or as orders of the back-end. */
export function RechargePanel({ controller, onCredited, onClose }: RechargePanelProps) {
  useShownOnPage(controller);
  useEffect(() => void controller.initialize(), [controller]);
  const creditedOrder = useCreditedOrder(controller);
  const tellCredited = useEffectEvent(onCredited);
  useEffect(() => {
    if (creditedOrder !== undefined) tellCredited();
  }, [creditedOrder]);

  const isStore = useSelect(controller, (controller) => controller.sellsThroughStore);
  if (!isStore) return <OrderPanel controller={controller} onClose={onClose} />;
  return (
    <div className={styles.store}>
      {onClose && <CloseButton onClose={onClose} />}
      <StoreRechargePanel onCredited={onCredited} />
    </div>
  );
}

function useCreditedOrder(controller: RechargeController): string | undefined {
  return useSelect(controller, ({ order }) => (order?.status === 'credited' ? order.id : undefined));
}

function CloseButton({ onClose }: { onClose: () => void }) {
  const tr = useTr();
  return (
    <IconButton
      className={styles.close}
      title={tr('Fechar')}
      aria-label={tr('Fechar')}
      data-testid="recharge-close"
      onClick={onClose}
    >
      <Close />
    </IconButton>
  );
}

/** Grows with its content up to the available height; beyond that, the packages scroll. */
function OrderPanel({ controller, onClose }: Omit<RechargePanelProps, 'onCredited'>) {
  const tr = useTr();
  const publicId = useSelect(useSession(), ({ user }) => user?.publicId ?? '');
  const popups = useOwnPopups();
  const panel = useRef<HTMLElement>(null);
  const restartChecks = useOrderPolling(controller, panel);
  const [chosenId, choose] = useKeptState<string | undefined>('package', undefined);
  const chosen = useSelect(controller, ({ packages }) => packages.find(({ id }) => id === chosenId));
  const forget = () => choose(undefined);

  // Clears the selection after a purchase, so that another tap doesn't buy the same package again.
  const creditedOrder = useCreditedOrder(controller);
  useEffect(() => {
    if (creditedOrder !== undefined) choose(undefined);
  }, [creditedOrder, choose]);
  // An open order may be credited while this page is unmounted.
  useEffect(() => () => void (controller.attempt && choose(undefined)), [controller, choose]);

  const isAsking = useRef(false);
  const review = async () => {
    // A double tap must not open the question twice: the user would confirm both and buy twice.
    if (!chosen || isAsking.current) return;
    isAsking.current = true;
    const agreed = await popups
      .record((navigator) =>
        showDialog<boolean>(navigator, (route) => (
          <RechargeReview route={route} controller={controller} publicId={publicId} chosen={chosen} />
        )),
      )
      .finally(() => {
        isAsking.current = false;
      });
    if (!agreed || !panel.current) return;
    restartChecks();
    await controller.purchase(chosen);
    // The order was refused, probably because the packages have changed.
    if (!controller.attempt && !controller.order) await controller.loadCatalog({ preserveError: true });
  };
  const showHistory = () => {
    void controller.loadOrders();
    void popups.record((navigator) =>
      showDialog(navigator, (route) => <OrderHistory route={route} controller={controller} />),
    );
  };

  return (
    <section ref={panel} className={styles.panel}>
      <header className={styles.header}>
        <h2>{tr('Recarregar')}</h2>
        <IconButton title={tr('Meus pedidos')} aria-label={tr('Meus pedidos')} onClick={showHistory}>
          <ReceiptLong />
        </IconButton>
        {onClose && <CloseButton onClose={onClose} />}
      </header>
      <div className={styles.body}>
        <MarketChoice controller={controller} publicId={publicId} onChange={forget} />
        <PackageList
          controller={controller}
          chosen={chosen}
          onChoose={({ id }) => choose(id)}
          onPaymentChange={forget}
        />
        <PaymentDetails controller={controller} />
      </div>
      <RechargeAction controller={controller} chosen={chosen} onReview={() => void review()} />
    </section>
  );
}
