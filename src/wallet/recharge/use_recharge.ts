import { useLayoutEffect, useState } from 'react';
import { useSession } from '../../scopes.tsx';
import type { SessionController } from '../../session/session_controller.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { rechargeChannel } from './recharge_channel.ts';
import { RechargeController } from './recharge_controller.ts';

/** The public demo sells nothing, because its diamonds are play money. */
export function canRecharge(session: SessionController): boolean {
  return session.phase === 'authenticated' && !session.api.effectiveDemo.enabled;
}

/** A controller for the signed-in user, disposed when the component unmounts or the user signs out. */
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
