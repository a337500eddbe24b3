import { useEffect } from 'react';
import type { OrvikApi } from '../../data/api.ts';
import { lookUp } from '../../data/look_up.ts';
import { tr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { isShownOnPage, outcomeSnackBar, useShownOnPage } from '../../session/outcome_snack_bar.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { useRoute } from '../../toolkit/navigator.tsx';
import { logFailure } from '../../toolkit/step_log.ts';
import { SharedWallet } from '../shared_wallet.ts';
import { askGateway, findOrder } from './asking_about_orders.ts';
import { PendingRecharge, type RechargeAttempt, waiting } from './pending_recharge.ts';

const pause = 6000;
/** A quarter of an hour in which the app is looked at; after that the panel tells, when it is opened again. */
const mostChecks = 150;

/** Source texts, by what the order has come to. */
const outcomes: Partial<Record<string, string>> = {
  credited: 'Recarga confirmada. Diamantes adicionados à sua carteira.',
  declined: 'Pagamento não aprovado. Nenhum crédito foi liberado.',
};

/** Stands for all recharge panels: each follows the open order itself. */
const panels = {};
const followed = new Set<number>();

/** For what shows a recharge panel: as soon as nobody sees it, the buyer hears elsewhere what became of their order. */
export function useRechargePolling(): void {
  const session = useSession();
  const { isCovered } = useRoute();
  const userId = session.user?.id;
  useShownOnPage(panels);
  useEffect(() => {
    if (isCovered || userId === undefined) return;
    return () => {
      // Whoever has signed out asks nothing any more.
      if (session.user?.id === userId) void pollRecharge(session.api, userId);
    };
  }, [session, userId, isCovered]);
}

/** Asks about the recharge that somebody has left open until it is settled or a panel shows it, and tells them. */
export async function pollRecharge(api: OrvikApi, userId: string): Promise<void> {
  const { sessionGeneration } = api;
  if (followed.has(sessionGeneration)) return;
  followed.add(sessionGeneration);
  const isOurs = () => api.sessionGeneration === sessionGeneration && !isShownOnPage(panels);
  const pending = new PendingRecharge(api.base, userId);
  const read = () => pending.read().catch(logFailure('recharge: unreadable'));
  const tell = outcomeSnackBar(api);
  let attempt = await read();
  for (let checks = 0; attempt && checks < mostChecks; ) {
    await new Promise((resolve) => setTimeout(resolve, pause));
    if (!isOurs()) break;
    if (appLifecycle.state !== 'resumed') continue;
    checks++;
    const status = await statusOf(api, attempt).catch(() => undefined);
    if (!isOurs()) break;
    const kept = await read();
    const outcome = lookUp(outcomes, status);
    if (outcome && kept) {
      await pending.forget(attempt);
      tell(tr(outcome));
    }
    // Another tab may have told it.
    if (outcome || !kept) void SharedWallet.of(api).load(userId);
    // By now it would have arrived. It is sent again only by its buyer, who can buy nothing else until then.
    const isLost = status === 'none' && checks === 3;
    if (isLost && kept) tell(tr(waiting));
    attempt = outcome || isLost || status === 'expired' ? undefined : kept;
  }
  followed.delete(sessionGeneration);
}

async function statusOf(api: OrvikApi, attempt: RechargeAttempt): Promise<string> {
  let order = await findOrder(api, attempt);
  if (order?.status === 'pending' && attempt.isExternal) order = await askGateway(api, order);
  return order?.status ?? 'none';
}
