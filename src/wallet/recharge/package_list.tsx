/*
 * Renders the scrolling part of the recharge panel from the controller's state. PackageList places
 * the last order and any error above the packages and scrolls them into view when they change.
 * Packages decides between the spinner, a message and the cards. The chosen package belongs to the
 * parent, and while the controller is locked the cards get no handler to change it.
 */
import { useEffect, useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import { scrollBehavior } from '../../toolkit/media_queries.ts';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { OrderCard } from './order_history.tsx';
import styles from './package_list.module.css';
import { PaymentChoice } from './payment_method.tsx';
import type { RechargeController } from './recharge_controller.ts';
import type { RechargePackage } from './recharge_package.ts';
import { RechargePackageCard } from './recharge_package_card.tsx';

interface PackageListProps {
  controller: RechargeController;
  chosen: RechargePackage | undefined;
  onChoose: (chosen: RechargePackage) => void;
  onPaymentChange: () => void;
}

/** The payment methods, the status of the last order, and the packages. */
export function PackageList({ controller, chosen, onChoose, onPaymentChange }: PackageListProps) {
  // The card below is keyed by order id and status, so a new status mounts a new card and doesn't
  // inherit the expanded state of the old one.
  const { order, error, isLocked } = useSelect(
    controller,
    ({ order, error, isLocked }) => ({ order, error, isLocked }),
    sameShallow,
  );
  const list = useRef<HTMLDivElement>(null);
  // Scrolls to the top when the status of the order changes, because it is shown there.
  const news = `${order?.id} ${order?.status} ${error}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the status or the error changes
  useEffect(() => {
    list.current!.scrollTo({ top: 0, behavior: scrollBehavior() });
    // On a low screen the surrounding element scrolls instead of the list.
    const around = list.current!.parentElement!;
    // Only direct children count, so roles inside the cards are ignored. The order's wrapper comes
    // before the error notice and wins if both are shown.
    const told = list.current!.querySelector(':scope > [role]');
    // The distance from the top of the surrounding element to the notice. With the notice at 40
    // and the element at 100 it is -60, which scrolls up by 60. Without a notice, or at a distance
    // of 0, nothing is scrolled.
    const way = told && told.getBoundingClientRect().top - around.getBoundingClientRect().top;
    if (way) around.scrollBy({ top: way, behavior: scrollBehavior() });
  }, [news]);
  return (
    <div ref={list} className={styles.list} data-testid="recharge-packages-scroll">
      <PaymentChoice controller={controller} isLocked={isLocked} onChange={onPaymentChange} />
      {order && (
        <div role="status">
          <OrderCard key={`${order.id} ${order.status}`} order={order} />
        </div>
      )}
      {error && <ErrorNotice controller={controller} text={error} />}
      <Packages controller={controller} chosen={chosen} onChoose={isLocked ? undefined : onChoose} />
    </div>
  );
}

function ErrorNotice({ controller, text }: { controller: RechargeController; text: string }) {
  const tr = useTr();
  // While a purchase is unsettled, the button below checks its status instead.
  const canRetry = useSelect(controller, ({ attempt }) => attempt === undefined);
  // If the first initialization failed there is no catalog to reload yet, so it is repeated as a
  // whole.
  const retry = () => void (controller.initialized ? controller.loadCatalog() : controller.initialize());
  return (
    <div className={styles.trouble} role="alert">
      {text}
      {canRetry && <Button onClick={retry}>{tr('Tentar novamente')}</Button>}
    </div>
  );
}

interface PackagesProps {
  controller: RechargeController;
  chosen: RechargePackage | undefined;
  /** Undefined while no package can be chosen. */
  onChoose: ((chosen: RechargePackage) => void) | undefined;
}

/**
 * The order of the checks matters. Waiting comes first, so that neither message flashes up before
 * the catalog has arrived; packages that are already there stay visible during a reload.
 */
function Packages({ controller, chosen, onChoose }: PackagesProps) {
  const tr = useTr();
  const packages = useSelect(controller, ({ packages }) => packages);
  // Before the first load has started, loading is still false; the missing catalog without an
  // error counts as waiting too.
  const { isAwaited, hasFailed, canPurchase } = useSelect(
    controller,
    ({ loading, catalogLoaded, error, canPurchase }) => ({
      isAwaited: loading || (!catalogLoaded && !error),
      hasFailed: error !== undefined,
      canPurchase,
    }),
    sameShallow,
  );
  if (packages.length === 0 && isAwaited) {
    return (
      <div className={styles.awaited}>
        <LoadingSpinner />
      </div>
    );
  }
  // PackageList already shows the error and its retry button above, so a second message would only
  // repeat it.
  if (packages.length === 0 && hasFailed) return null;
  // Checked before the empty list, and it hides packages that were loaded: without a way to
  // purchase, none can be picked.
  if (!canPurchase) return <p className={styles.nothing}>{tr('Recargas temporariamente indisponíveis.')}</p>;
  if (packages.length === 0) return <p className={styles.nothing}>{tr('Sem pacotes para este país e moeda.')}</p>;
  return (
    <div className={styles.packages}>
      {packages.map((offer) => (
        <RechargePackageCard
          key={offer.id}
          id={offer.id}
          baseDiamonds={offer.base}
          bonusDiamonds={offer.bonus}
          totalDiamonds={offer.total}
          priceLabel={offer.priceLabel}
          selected={offer.id === chosen?.id}
          onTap={onChoose && (() => onChoose(offer))}
        />
      ))}
    </div>
  );
}
