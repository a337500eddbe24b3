import { useEffect, useLayoutEffect, useState } from 'react';
import { useCalls, useSession } from '../../scopes.tsx';
import {
  type PageNavigator,
  type StackRoute,
  useKeepMounted,
  useNavigator,
  usePopGuard,
  useRoute,
} from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { prepareLiveRoom } from '../lazy_live_room.tsx';
import { LiveController } from '../room/live_controller.ts';
import { announceToOtherTabs } from '../room/live_on_air.ts';
import type { LivePreparation } from './live_preparation.ts';
import { muteDuringCalls } from './mute_during_calls.ts';

type Preparation<P> = new (live: LiveController, navigator: PageNavigator, route: StackRoute) => P;

/** Creates the form's controller. It is disposed when the page closes or another user signs in. */
export function usePreparation<P extends LivePreparation>(Kind: Preparation<P>): P | undefined {
  const session = useSession();
  const navigator = useNavigator();
  const route = useRoute();
  const calls = useCalls();
  const userId = useSelect(session, (session) => session.user?.id);
  const [preparation, setPreparation] = useState<P>();
  useEffect(prepareLiveRoom, []);
  useKeepMounted(true);
  useLayoutEffect(() => {
    if (userId === undefined) return;
    const preparation = new Kind(new LiveController(session.api, userId), navigator, route);
    setPreparation(preparation);
    const stopMuting = muteDuringCalls(calls, preparation.live);
    const stopAnnouncing = announceToOtherTabs(preparation.live);
    return () => {
      stopAnnouncing();
      stopMuting();
      preparation.dispose();
      setPreparation(undefined);
    };
  }, [Kind, userId, session, navigator, route, calls]);
  return preparation;
}

/** Whether the live is being started. The page can't be closed meanwhile. */
export function useStarting({ live }: LivePreparation): boolean {
  const starting = useSelect(live, (live) => live.publishing.starting);
  usePopGuard(!starting);
  return starting;
}
