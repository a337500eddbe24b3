import { useEffectEvent, useLayoutEffect, useState } from 'react';
import { useSession } from '../../scopes.tsx';
import type { SessionController } from '../../session/session_controller.ts';
import { useKeptState } from '../../toolkit/kept_state.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { rechargeChannel } from './recharge_channel.ts';
import { RechargeController } from './recharge_controller.ts';

/** The public demo sells nothing, because its diamonds are play money. */
export function canRecharge(session: SessionController): boolean {
  return session.phase === 'authenticated' && !session.api.effectiveDemo.enabled;
}

interface KeptMarket {
  buyer: string;
  market: Partial<Pick<RechargeController, 'country' | 'currency' | 'paymentMethod' | 'phone'>>;
}

/** A controller for the signed-in user, disposed when the component unmounts or the user signs out. */
export function useRecharge(): RechargeController | undefined {
  const session = useSession();
  const buyer = useSelect(session, (session) => (canRecharge(session) ? session.user?.id : undefined));
  const [controller, setController] = useState<RechargeController>();
  const [kept, keepMarket] = useKeptState<KeptMarket | undefined>('market', undefined);
  const restoreMarket = useEffectEvent((controller: RechargeController) => {
    if (kept?.buyer === buyer) Object.assign(controller, kept?.market);
  });
  useLayoutEffect(() => {
    if (buyer === undefined) return;
    const controller = new RechargeController(session.api, { channel: rechargeChannel(), userId: buyer });
    restoreMarket(controller);
    setController(controller);
    return () => {
      const { country, currency, paymentMethod, phone } = controller;
      keepMarket({ buyer, market: { country, currency, paymentMethod, phone } });
      controller.dispose();
      setController(undefined);
    };
  }, [session, buyer, keepMarket]);
  return controller;
}
