/*
 * Asks in a dialog whether to block or unblock a person, then does it and reports the result in a
 * snack bar. The dialog's buttons close its route with true or false, and `confirmChatBlock` waits
 * for that answer before it sends anything.
 */
import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { ApiFailure } from '../data/api_failure.ts';
import { tr, useTr } from '../i18n/locale.ts';
import { outcomeSnackBar } from '../session/outcome_snack_bar.ts';
import { Button } from '../toolkit/button.tsx';
import { showDialog } from '../toolkit/dialogs.tsx';
import type { PageNavigator, StackRoute } from '../toolkit/navigator.tsx';
import type { ChatController } from './chat_controller.ts';
import type { ChatPerson } from './conversation_types.ts';

interface BlockQuestion {
  chat: ChatController;
  navigator: PageNavigator;
  person: ChatPerson;
  /** Unblocks the user instead. */
  unblock: boolean;
}

/** Asks for confirmation, then blocks or unblocks a user. Resolves after the response. */
export async function confirmChatBlock({ chat, navigator, person, unblock }: BlockQuestion): Promise<void> {
  if (chat.demoReadOnly) return;
  // Taken before the dialog opens, so that the check and the snack bar belong to the session in
  // which the question was asked.
  const isSameSession = chat.api.watchSession();
  const showOutcome = outcomeSnackBar(chat.api);
  const isSure = await showDialog<boolean>(navigator, (route) => (
    <Question route={route} name={person.displayName} unblock={unblock} />
  ));
  // Another user may have signed in while the dialog was open.
  if (!isSure || !isSameSession()) return;
  try {
    // `block` takes the wanted state: `unblock` true passes false, which lifts the block.
    await chat.block(person.id, !unblock);
    showOutcome(unblock ? tr('Pessoa desbloqueada.') : tr('Pessoa bloqueada.'));
  } catch (error) {
    // Only an `ApiFailure` is shown to the user here. Anything else rejects the promise, so the
    // caller sees it.
    if (!(error instanceof ApiFailure)) throw error;
    showOutcome(error.message);
  }
}

function Question({ route, name, unblock }: { route: StackRoute; name: string; unblock: boolean }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>{unblock ? tr('Desbloquear {0}?', [name]) : tr('Bloquear {0}?', [name])}</DialogTitle>
      <DialogContent>
        {unblock
          ? tr(
              'Você removerá seu bloqueio. A interação depende das escolhas da outra pessoa e dos recursos disponíveis.',
            )
          : tr('Vocês não poderão trocar mensagens, chamadas ou presentes. O histórico da conversa será mantido.')}
      </DialogContent>
      <DialogActions>
        <Button onClick={() => route.close(false)}>{tr('Cancelar')}</Button>
        <Button variant="contained" onClick={() => route.close(true)}>
          {unblock ? tr('Desbloquear') : tr('Bloquear')}
        </Button>
      </DialogActions>
    </>
  );
}
