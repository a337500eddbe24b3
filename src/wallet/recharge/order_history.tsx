/*
 * Turns recharge orders into text, as a single expandable card and as a dialog with the whole
 * list. Three small functions map the status of an order to its title, explanation and short
 * label, and treat an unknown status as still open. The dialog reads orders, loading state and
 * error from the controller, so a refresh shows up in it without any state of its own.
 */
import CheckCircle from '@mui/icons-material/CheckCircleOutlineRounded';
import Schedule from '@mui/icons-material/ScheduleRounded';
import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { jsonAmount } from '../../data/json.ts';
import { DiamondAmount } from '../../gifts/diamond_amount.tsx';
import { shortDate } from '../../i18n/format.ts';
import { tr, useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import { LineProgress } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { Collapsible } from '../../widgets/collapsible.tsx';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { diamondLabel } from '../../widgets/money.ts';
import styles from './order_history.module.css';
import type { RechargeController } from './recharge_controller.ts';
import type { RechargeOrder } from './recharge_order.ts';

/**
 * The last line covers each status not named above, so a new status of the back-end reads as
 * waiting for confirmation rather than as a success or a refusal.
 */
function titleOf({ status }: RechargeOrder): string {
  if (status === 'credited') return tr('Recarga concluída');
  if (status === 'declined') return tr('Pedido não aprovado');
  if (status === 'expired') return tr('Pedido expirado');
  return tr('Aguardando confirmação');
}

/**
 * Orders that aren't external are described as test orders without a real charge. The distinction
 * is made only for declined and open orders; credited and expired ones read the same either way.
 */
function explanationOf({ status, isExternal }: RechargeOrder): string {
  if (status === 'credited') return tr('Os diamantes já estão disponíveis na sua carteira.');
  if (status === 'expired') return tr('O prazo de confirmação terminou. Você pode criar um novo pedido.');
  if (status === 'declined') {
    return isExternal
      ? tr('Pagamento não aprovado. Nenhum crédito foi liberado.')
      : tr('O pagamento de teste não foi aprovado. Nenhum crédito foi liberado.');
  }
  return isExternal
    ? tr('Aguarde a confirmação do pagamento para receber os diamantes.')
    : tr('Pedido de teste criado. Aguarde a confirmação para receber os diamantes. Não haverá cobrança real.');
}

/**
 * The shorter wording for a row of the list, with the same fallback as titleOf: an unknown status
 * is shown as waiting for payment.
 */
function statusLabel(status: string): string {
  if (status === 'credited') return tr('Crédito liberado');
  if (status === 'declined') return tr('Não aprovado');
  if (status === 'expired') return tr('Expirado');
  return tr('Aguardando pagamento');
}

/** Shows the status of an order; its details can be expanded. */
export function OrderCard({ order }: { order: RechargeOrder }) {
  const tr = useTr();
  // Only a credited order gets the check mark. Declined and expired orders share the clock with
  // open ones, so the title has to tell them apart.
  const Mark = order.status === 'credited' ? CheckCircle : Schedule;
  return (
    <Collapsible
      className={styles.card}
      data-status={order.status}
      data-testid={`recharge-status-${order.status}`}
      title={
        <span className={styles.title}>
          <Mark />
          <span>{titleOf(order)}</span>
          <DiamondAmount amount={jsonAmount(order.offer.total)} />
        </span>
      }
    >
      <p>{explanationOf(order)}</p>
      {order.reviewReason && <p>{tr('Motivo: {0}', [order.reviewReason])}</p>}
    </Collapsible>
  );
}

/** Lists the user's recharge orders. */
export function OrderHistory({ route, controller }: { route: StackRoute; controller: RechargeController }) {
  // Opening the dialog loads nothing by itself: it shows what the controller holds, and only the
  // refresh button here calls loadOrders. In each row, the spaces in the price become
  // non-breaking, so "R$ 4,90" isn't split across lines, and an empty date is dropped together
  // with its separator.
  const tr = useTr();
  const orders = useSelect(controller, (controller) => controller.orders);
  // With orders on screen, loading adds only a thin bar above them; the spinner is for an empty
  // list.
  const loading = useSelect(controller, (controller) => controller.loadingOrders);
  // Without orders, the error replaces the text for an empty list, so a failed load isn't mistaken
  // for having no orders. With orders, it appears above them and they stay visible.
  const error = useSelect(controller, (controller) => controller.ordersError);
  return (
    <>
      <DialogTitle>{tr('Meus pedidos')}</DialogTitle>
      <DialogContent className={styles.history}>
        {loading && orders.length > 0 && <LineProgress />}
        {orders.length === 0 && (
          <div className={styles.nothing}>
            {loading ? <LoadingSpinner /> : (error ?? tr('Você ainda não tem pedidos.'))}
          </div>
        )}
        {orders.length > 0 && error && <p className={styles.muted}>{error}</p>}
        <ul>
          {orders.map((order) => (
            <li key={order.id} data-status={order.status}>
              <strong>
                {tr('{0} diamantes · {1}', [
                  diamondLabel(jsonAmount(order.offer.total)),
                  order.offer.priceLabel.replaceAll(' ', '\u00a0'),
                ])}
              </strong>
              <span className={styles.muted}>
                {[statusLabel(order.status), shortDate(order.createdAt)].filter(Boolean).join(' · ')}
              </span>
              {order.reviewReason && <span className={styles.muted}>{order.reviewReason}</span>}
            </li>
          ))}
        </ul>
      </DialogContent>
      <DialogActions>
        <Button onClick={() => void controller.loadOrders()}>{tr('Atualizar')}</Button>
        <Button variant="contained" onClick={() => route.close()}>
          {tr('Fechar')}
        </Button>
      </DialogActions>
    </>
  );
}
