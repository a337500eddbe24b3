import type { ReactNode } from 'react';
import { showSheet } from '../../toolkit/dialogs.tsx';
import { lazyComponent } from '../../toolkit/lazy_component.tsx';
import { PageNavigator, type StackRoute } from '../../toolkit/navigator.tsx';
import styles from './open_recharge.module.css';
import { useRechargePolling } from './recharge_polling.ts';
import { useRecharge } from './use_recharge.ts';

const RechargePanel = lazyComponent(() => import('./recharge_panel.tsx').then((file) => file.RechargePanel));

/** A live or another place that closes the sheets opened over it when it ends. */
interface SheetPlace {
  openSheet(render: (route: StackRoute) => ReactNode, options: { compact: true }): Promise<void>;
}

interface RechargeOptions {
  /**
   * "fitting" fits the packages, up to 82 % of the screen; "tall" always has that height; "low" has the height of the
   * gift panel of a live, which it covers.
   */
  height?: 'fitting' | 'tall' | 'low';
  closeButton?: boolean;
  /** For tests. */
  testId?: string;
  /** Called when diamonds were credited, so that the caller reloads its balance. `close` closes the sheet. */
  onCredited: (close: () => void) => void;
}

/**
 * Opens the recharge panel in a sheet over any page. Resolves when the sheet is closed, which also happens when the
 * session ends.
 */
export async function openRecharge(over: PageNavigator | SheetPlace, options: RechargeOptions): Promise<void> {
  const render = (route: StackRoute) => <RechargeSheet route={route} {...options} />;
  if (over instanceof PageNavigator) await showSheet(over, render, { maxWidth: 540, safeArea: true, tall: true });
  else await over.openSheet(render, { compact: true });
}

function RechargeSheet({
  route,
  height = 'fitting',
  closeButton,
  testId,
  onCredited,
}: RechargeOptions & { route: StackRoute }) {
  const recharge = useRecharge();
  useRechargePolling();
  return (
    <div className={styles.sheet} data-height={height} data-testid={testId}>
      {recharge && (
        <RechargePanel
          controller={recharge}
          onCredited={() => onCredited(() => route.close())}
          onClose={closeButton ? () => route.close() : undefined}
        />
      )}
    </div>
  );
}
