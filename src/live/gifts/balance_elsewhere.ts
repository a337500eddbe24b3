import { SharedWallet } from '../../wallet/shared_wallet.ts';
import type { LiveController } from '../room/live_controller.ts';

/**
 * Call it before a payment or reward in a live. The returned function refreshes the balance where the user sees it: in
 * the live, or in the page header after leaving it. It does nothing after a change of session.
 */
export function balanceRefresherOf(controller: LiveController): () => void {
  const { api, userId, sync } = controller;
  const isSameSession = api.watchSession();
  return () => {
    if (controller.isOpen) void sync.refresh();
    else if (isSameSession()) void SharedWallet.of(api).load(userId);
  };
}
