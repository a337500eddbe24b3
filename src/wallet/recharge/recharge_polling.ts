import { useEffect } from 'react';
import type { OrvikApi } from '../../data/api.ts';
import { lookUp } from '../../data/look_up.ts';
import { storedText } from '../../device/stored_text.ts';
import { tr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { isShownOnPage, outcomeSnackBar, useShownOnPage } from '../../session/outcome_snack_bar.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { useRoute } from '../../toolkit/navigator.tsx';
import { pause } from '../../toolkit/pause.ts';
import { logFailure } from '../../toolkit/step_log.ts';
import { SharedWallet } from '../shared_wallet.ts';
import { checkPayment, findOrder, maxChecks, pollInterval } from './order_status.ts';
import { PendingRecharge, pendingRechargeNotice, type RechargeAttempt } from './pending_recharge.ts';

/**
 * Holds the idempotency key of the last recharge that was reported as lost, so that the warning isn't repeated at every
 * start.
 */
const warnedKey = 'orvik.recharge.warned.v1';

/** Source texts, by order status. */
const outcomes: Partial<Record<string, string>> = {
  credited: 'Recarga confirmada. Diamantes adicionados à sua carteira.',
  declined: 'Pagamento não aprovado. Nenhum crédito foi liberado.',
};

/** Represents all recharge panels. Each of them polls the open order itself. */
const panels = {};
const followed = new Set<number>();

/**
 * For pages that show a recharge panel. When the panel is closed or covered, polling continues here, and the outcome
 * appears in a snack bar.
 */
export function useRechargePolling(): void {
  const session = useSession();
  const { isCovered } = useRoute();
  const userId = session.user?.id;
  useShownOnPage(panels);
  useEffect(() => {
    if (isCovered || userId === undefined) return;
    return () => {
      // No polling after a sign-out.
      if (session.user?.id === userId) void pollRecharge(session.api, userId);
    };
  }, [session, userId, isCovered]);
}

/** Polls the user's open recharge until it is settled or a panel shows it, and reports the outcome in a snack bar. */
export async function pollRecharge(api: OrvikApi, userId: string): Promise<void> {
  const { sessionGeneration } = api;
  if (followed.has(sessionGeneration)) return;
  followed.add(sessionGeneration);
  const isSameSession = api.watchSession();
  const isOurs = () => isSameSession() && !isShownOnPage(panels);
  const pending = new PendingRecharge(api.base, userId);
  const read = () => pending.read().catch(logFailure('recharge: stored order not readable'));
  const showOutcome = outcomeSnackBar(api);
  let attempt = await read();
  for (let checks = 0; attempt && checks < maxChecks; ) {
    await pause(pollInterval);
    if (!isOurs()) break;
    if (appLifecycle.state !== 'resumed') continue;
    checks++;
    const status = await statusOf(api, attempt).catch(() => undefined);
    if (!isOurs()) break;
    const kept = await read();
    const outcome = lookUp(outcomes, status);
    if (outcome && kept) {
      await pending.delete(attempt);
      showOutcome(tr(outcome));
    }
    // Also without `kept`: another tab may have settled and reported it.
    if (outcome || !kept) void SharedWallet.of(api).load(userId);
    // A lost request would have arrived by now. Only the user sends it again, and can't buy anything else until then.
    const isLost = status === 'none' && checks === 3;
    if (isLost && kept && storedText.read(warnedKey) !== attempt.requestKey) {
      showOutcome(tr(pendingRechargeNotice));
      storedText.write(warnedKey, attempt.requestKey);
    }
    attempt = outcome || isLost || status === 'expired' ? undefined : kept;
  }
  followed.delete(sessionGeneration);
}

async function statusOf(api: OrvikApi, attempt: RechargeAttempt): Promise<string> {
  let order = await findOrder(api, attempt);
  if (order?.status === 'pending' && attempt.isExternal) order = await checkPayment(api, order);
  return order?.status ?? 'none';
}
