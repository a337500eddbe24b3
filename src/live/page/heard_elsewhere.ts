import { tr } from '../../i18n/locale.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import type { showSnackBar } from '../../toolkit/snack_bar.tsx';
import type { LiveController } from '../room/live_controller.ts';

interface Listening {
  controller: LiveController;
  /** The page of the live. */
  route: StackRoute;
  tell: typeof showSnackBar;
  /** What lies over the live tells of battles itself. */
  hearsOfBattles: () => boolean;
  openBattle: () => void;
}

/** What a live says on its page is told where its person is, when a sheet or another page lies over it. Ends with the result. */
export function hearLiveElsewhere({ controller, route, tell, hearsOfBattles, openBattle }: Listening): () => void {
  let last = wordsOf(controller);
  return controller.addListener(() => {
    const now = wordsOf(controller);
    const { trouble, invitation, isOver } = now;
    if (trouble !== undefined && trouble !== last.trouble && !route.isTop) tell(trouble);
    if (invitation && invitation.id !== last.invitation?.id && !route.isTop && !hearsOfBattles()) {
      const text = tr('{0} convidou você', [invitation.challenger.host.name]);
      tell(text, { action: { label: tr('Ver convite'), onPress: openBattle } });
    }
    if (isOver && !last.isOver && route.isCovered) tell(tr('Live encerrada'));
    last = now;
  });
}

function wordsOf({ phase, statusMessage, hosting, room, features }: LiveController) {
  const { pk } = features.battles;
  // Viewers read about the picture when they look at it. A host would believe to be seen.
  const isTold = phase === 'connected' || (hosting && phase === 'failed');
  return {
    trouble: isTold ? statusMessage : undefined,
    invitation: hosting && pk?.pending && pk.opponent.id === room?.id ? pk : undefined,
    isOver: hosting && phase === 'ended',
  };
}
