import { SharedWallet } from '../../wallet/shared_wallet.ts';
import type { LiveController } from '../room/live_controller.ts';

/**
 * To be taken when somebody gives or takes something in a live. It brings their new balance to where they see it: in the
 * live, or, when they have left it since, in the header of the page. Whoever signs in meanwhile has another one.
 */
export function balanceRefresherOf(controller: LiveController): () => void {
  const { api, userId, sync } = controller;
  const { sessionGeneration } = api;
  return () => {
    if (controller.isOpen) void sync.refresh();
    else if (api.sessionGeneration === sessionGeneration) void SharedWallet.of(api).load(userId);
  };
}
