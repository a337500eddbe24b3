import { useLayoutEffect, useState } from 'react';
import { useSession } from '../../scopes.tsx';
import type { SessionController } from '../../session/session_controller.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { rechargeChannel } from './recharge_channel.ts';
import { RechargeController } from './recharge_controller.ts';

/** Nothing is sold in the public demonstration: its diamonds are play money. */
export function canRecharge(session: SessionController): boolean {
  return session.phase === 'authenticated' && !session.api.effectiveDemo.enabled;
}

/** Sells diamonds to whoever is signed in, for as long as the caller is there and so are they. */
export function useRecharge(): RechargeController | undefined {
  const session = useSession();
  const buyer = useSelect(session, (session) => (canRecharge(session) ? session.user?.id : undefined));
  const [controller, setController] = useState<RechargeController>();
  useLayoutEffect(() => {
    if (buyer === undefined) return;
    const controller = new RechargeController(session.api, {
      channel: rechargeChannel(),
      userId: buyer,
      isCurrent: () => session.phase === 'authenticated' && session.user?.id === buyer,
    });
    setController(controller);
    return () => {
      controller.dispose();
      setController(undefined);
    };
  }, [session, buyer]);
  return controller;
}
