/*
 * Shows the packages of StoreBilling with the store's prices and starts purchases. The billing
 * owns the state of a purchase, while the panel holds just the selected id, so closing the panel
 * loses nothing but the selection. Clicks call `buy`, `load` or `retryPurchases`, and results come
 * back through the selected fields, not as return values. `useCredits` turns a rising
 * `creditedCount` into calls of `onCredited`.
 */
import { useEffect, useRef, useState } from 'react';
import { jsonText } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { useDeviceStore } from '../../scopes.tsx';
import { useShownOnPage } from '../../session/outcome_snack_bar.ts';
import { Button } from '../../toolkit/button.tsx';
import { LineProgress } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { RefreshButton } from '../../widgets/refresh_button.tsx';
import { RechargePackageCard } from '../recharge/recharge_package_card.tsx';
import type { StoreBilling } from './store_billing.ts';
import styles from './store_recharge_panel.module.css';

interface StoreRechargePanelProps {
  /** Called when diamonds were credited while the panel was open. */
  onCredited: () => void;
}

/** Sells diamonds through the device's store. A purchase continues when the panel is closed. */
export function StoreRechargePanel({ onCredited }: StoreRechargePanelProps) {
  const tr = useTr();
  const billing = useSelect(useDeviceStore(), (store) => store.billing);
  // StorePackages is a component of its own so that its hooks always have a billing to subscribe
  // to.
  if (!billing) return <LineProgress aria-label={tr('Carregando')} />;
  return <StorePackages billing={billing} onCredited={onCredited} />;
}

function StorePackages({ billing, onCredited }: StoreRechargePanelProps & { billing: StoreBilling }) {
  const tr = useTr();
  // Holds the id instead of the package, so that after a reload `buy` gets the current entry. If
  // the revision rises from 1 to 2, the old entry would be refused.
  const [selectedId, select] = useState<string>();
  // StoreBilling replaces `packages` and `products` as a whole and never changes them in place, so
  // a new reference means new content.
  const packages = useSelect(billing, (billing) => billing.packages);
  const products = useSelect(billing, (billing) => billing.products);
  const isReady = useSelect(billing, (billing) => billing.ready);
  const isLoading = useSelect(billing, (billing) => billing.loading);
  const isAwaited = useSelect(billing, (billing) => billing.awaitingStore);
  const message = useSelect(billing, (billing) => billing.message);
  useCredits(billing, onCredited);
  // Without this mark, `buy` would give up before opening the store's payment page.
  useShownOnPage(billing);
  // The store may have been unavailable when the app started.
  useEffect(() => {
    if (!billing.ready) void billing.load();
  }, [billing]);
  // Undefined once a reload no longer offers the selected package, which disables the buy button
  // without resetting the id.
  const selected = packages.find(({ productId }) => productId === selectedId);
  const priceOf = (productId: unknown) => products.get(String(productId))?.price ?? '';
  // Matches the conditions under which `buy` returns silently, so the user can't tap something
  // that would do nothing.
  const isLocked = isLoading || isAwaited;
  // Known purchases are reported first, and their outcome sets the message. A plain `load` would
  // clear it; this one also asks the store for purchases that the app doesn't know yet.
  const check = async () => {
    await billing.retryPurchases();
    await billing.load({ keepMessage: true });
  };
  // The check button is locked only while loading, not while a purchase is awaited, because that
  // is when the user needs it.
  return (
    <section className={styles.panel} aria-busy={isLoading}>
      <header className={styles.header}>
        <h2 className={styles.title}>{tr('Recarregar')}</h2>
        <RefreshButton label={tr('Atualizar pacotes')} busy={isLoading} onRefresh={() => void billing.load()} />
      </header>
      <p className={styles.payment}>{tr('Pagamento pela {0}', [billing.label])}</p>
      <div className={styles.progress}>{isLoading && <LineProgress aria-label={tr('Carregando')} />}</div>
      <div className={styles.packages}>
        {packages.map(({ productId, ...amounts }) => (
          <RechargePackageCard
            key={String(productId)}
            id={String(productId)}
            baseDiamonds={jsonText(amounts.baseDiamonds) ?? ''}
            bonusDiamonds={jsonText(amounts.bonusDiamonds) ?? ''}
            totalDiamonds={jsonText(amounts.totalDiamonds) ?? ''}
            priceLabel={priceOf(productId)}
            selected={productId === selectedId}
            onTap={isLocked ? undefined : () => select(String(productId))}
          />
        ))}
      </div>
      <p className={styles.message} role="status">
        {message}
      </p>
      <Button
        variant="contained"
        fullWidth
        disabled={!selected || !isReady || isLocked}
        onClick={() => selected && void billing.buy(selected)}
      >
        {isAwaited
          ? tr('Aguardando a loja…')
          : selected
            ? tr('Comprar · {0}', [priceOf(selectedId)])
            : tr('Selecione um pacote')}
      </Button>
      <Button size="small" className={styles.check} disabled={isLoading} onClick={() => void check()}>
        {tr('Verificar compras pendentes')}
      </Button>
    </section>
  );
}

/** Calls `onCredited` for purchases that are credited after mounting. */
function useCredits(billing: StoreBilling, onCredited: () => void): void {
  const count = useSelect(billing, (billing) => billing.creditedCount);
  // Starts at the count found on mounting: a panel opened at 1 stays quiet until the count reaches
  // 2.
  const seen = useRef(count);
  const newest = useRef(onCredited);
  // Runs after every render and stands before the effect below, so that one calls the latest
  // callback. A new callback alone doesn't trigger a call.
  useEffect(() => {
    newest.current = onCredited;
  });
  // Reports a change, not a number: if the count goes from 1 to 3 between two renders,
  // `onCredited` is called once.
  useEffect(() => {
    if (count === seen.current) return;
    seen.current = count;
    newest.current();
  }, [count]);
}
