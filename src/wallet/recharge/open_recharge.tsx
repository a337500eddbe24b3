import type { ReactNode } from 'react';
import { useSession } from '../../scopes.tsx';
import { showSheet } from '../../toolkit/dialogs.tsx';
import { lazyComponent } from '../../toolkit/lazy_component.tsx';
import { PageNavigator, type StackRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './open_recharge.module.css';
import { useRechargePolling } from './recharge_polling.ts';
import { useRecharge } from './use_recharge.ts';

const RechargePanel = lazyComponent(() => import('./recharge_panel.tsx').then((file) => file.RechargePanel));

/** A place that keeps the sheets opened over it, and closes them when it goes. */
interface SheetPlace {
  openSheet(render: (route: StackRoute) => ReactNode, options: { compact: true }): Promise<void>;
}

interface RechargeOptions {
  /**
   * "fitting" is as high as the packages need, up to 82 % of the screen; "tall" is that high in any case; "low" is as
   * high as the gifts of a live, over which it lies.
   */
  height?: 'fitting' | 'tall' | 'low';
  closeButton?: boolean;
  /** By which tests find the sheet. */
  testId?: string;
  /** Runs whenever diamonds have arrived: the caller's balances are old. It may close the sheet. */
  onCredited: (close: () => void) => void;
}

/**
 * Sells diamonds to the person who is signed in, over any page. Done when the sheet is closed; it closes by itself when
 * the session ends.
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
  const publicId = useSelect(useSession(), (session) => session.user?.publicId);
  return (
    <div className={styles.sheet} data-height={height} data-testid={testId}>
      {recharge && (
        <RechargePanel
          controller={recharge}
          publicId={publicId ?? ''}
          onCredited={() => onCredited(() => route.close())}
          onClose={closeButton ? () => route.close() : undefined}
        />
      )}
    </div>
  );
}
