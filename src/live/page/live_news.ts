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

/**
 * Tells what concerns the person in a live and can't be read on its page, or not while a sheet or another page lies over
 * it. Ends with the result.
 */
export function tellLiveNews({ controller, route, tell, hearsOfBattles, openBattle }: Listening): () => void {
  let last = newsOf(controller);
  return controller.addListener(() => {
    const now = newsOf(controller);
    const { trouble, invitation, isOver } = now;
    if (trouble !== undefined && trouble !== last.trouble && !route.isTop) tell(trouble);
    if (invitation && invitation.id !== last.invitation?.id && !route.isTop && !hearsOfBattles()) {
      const text = tr('{0} convidou você', [invitation.challenger.host.name]);
      tell(text, { action: { label: tr('Ver convite'), onPress: openBattle } });
    }
    if (isOver && !last.isOver && route.isCovered) tell(tr('Live encerrada'));
    // Their picture stands in the other live from now on.
    if (now.round && !last.round && route.isCovered) tell(tr('PK de {0} minutos em andamento', [now.round.minutes]));
    if (now.moderates && last.moderates === false) tell(tr('Agora você modera esta live.'));
    // Whoever leaves the duo themselves knows; the end of a round says so itself.
    const wasLeft = last.partner && !now.partner && !controller.features.battles.pkBusy && !isOver;
    if (wasLeft && !last.round) tell(tr('A dupla com {0} terminou.', [last.partner!.host.name]));
    last = now;
  });
}

function newsOf({ phase, statusMessage, hosting, room, chat, features }: LiveController) {
  const { pk, duoPartner } = features.battles;
  // Viewers read about the picture when they look at it. A host would believe to be seen.
  const isTold = phase === 'connected' || (hosting && phase === 'failed');
  return {
    trouble: isTold ? statusMessage : undefined,
    invitation: hosting && pk?.pending && pk.opponent.id === room?.id ? pk : undefined,
    isOver: hosting && phase === 'ended',
    /** Unknown until the back-end has said so. */
    moderates: hosting ? undefined : chat.moderation.canModerate,
    partner: hosting ? duoPartner : undefined,
    round: hosting && pk?.active ? pk : undefined,
  };
}
