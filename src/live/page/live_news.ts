import { tr } from '../../i18n/locale.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import type { showSnackBar } from '../../toolkit/snack_bar.tsx';
import type { LiveController } from '../room/live_controller.ts';

interface Listening {
  controller: LiveController;
  /** The route of the live's page. */
  route: StackRoute;
  showMessage: typeof showSnackBar;
  /** Whether the sheet over the live already shows battle invitations. */
  showsInvitations: () => boolean;
  openBattle: () => void;
}

/**
 * Shows snack bars about news of a live that its page doesn't show, or can't because a sheet or another page covers it.
 * Returns the unsubscribe function.
 */
export function showLiveNews({ controller, route, showMessage, showsInvitations, openBattle }: Listening): () => void {
  let last = newsOf(controller);
  return controller.subscribe(() => {
    const now = newsOf(controller);
    const { error, invitation, isOver } = now;
    if (error !== undefined && error !== last.error && !route.isTop) showMessage(error);
    if (invitation && invitation.id !== last.invitation?.id && !route.isTop && !showsInvitations()) {
      const text = tr('{0} convidou você', [invitation.challenger.host.name]);
      showMessage(text, { action: { label: tr('Ver convite'), onPress: openBattle } });
    }
    if (isOver && !last.isOver && route.isCovered) showMessage(tr('Live encerrada'));
    // The snack bar is for users on another page: the live itself shows the opponent's picture.
    if (now.round && !last.round && route.isCovered)
      showMessage(tr('PK de {0} minutos em andamento', [now.round.minutes]));
    if (now.moderates && last.moderates === false) showMessage(tr('Agora você modera esta live.'));
    // Users who leave the duo themselves need no message, and a round has its own result.
    const wasLeft = last.partner && !now.partner && !controller.features.battles.pkBusy && !isOver;
    if (wasLeft && !last.round) showMessage(tr('A dupla com {0} terminou.', [last.partner!.host.name]));
    last = now;
  });
}

function newsOf({ phase, statusMessage, isHosting, room, chat, features }: LiveController) {
  const { pk, duoPartner } = features.battles;
  // Viewers see a lost picture when they return to the live. A host would wrongly think that viewers still see it.
  const isTold = phase === 'connected' || (isHosting && phase === 'failed');
  return {
    error: isTold ? statusMessage : undefined,
    invitation: isHosting && pk?.pending && pk.opponent.id === room?.id ? pk : undefined,
    isOver: isHosting && phase === 'ended',
    /** Undefined until the back-end has responded. */
    moderates: isHosting ? undefined : chat.moderation.canModerate,
    partner: isHosting ? duoPartner : undefined,
    round: isHosting && pk?.active ? pk : undefined,
  };
}
