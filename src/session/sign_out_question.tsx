import { DialogActions, DialogContent, DialogContentText, DialogTitle } from '@mui/material';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';
import { findOwnLive } from './own_live.ts';
import type { SessionController } from './session_controller.ts';

/** Asks the user to confirm the sign-out. With `onlyOnAir`, asks only if it would end the user's live. */
export async function confirmSignOut(
  navigator: PageNavigator,
  session: SessionController,
  { onlyOnAir = false } = {},
): Promise<boolean> {
  const { owner, user } = session;
  const endsLive = user !== undefined && (await findOwnLive(user.id)) !== undefined;
  const isAsked = endsLive || !onlyOnAir;
  const agrees =
    !isAsked ||
    (await showOrvikDialog<boolean>(navigator, (route) => (
      <SignOutQuestion endsLive={endsLive} onAnswer={(answer) => route.close(answer)} />
    )));
  return agrees === true && session.owner === owner;
}

function SignOutQuestion({ endsLive, onAnswer }: { endsLive: boolean; onAnswer: (confirmed: boolean) => void }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>{tr('Sair da sua conta?')}</DialogTitle>
      <DialogContent>
        <DialogContentText>
          {endsLive
            ? tr('Sua transmissão termina para todas as pessoas na sala.')
            : tr('Você poderá entrar novamente usando uma das formas de acesso disponíveis.')}
        </DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onAnswer(false)}>{tr('Continuar aqui')}</Button>
        <Button variant="contained" onClick={() => onAnswer(true)}>
          {tr('Sair')}
        </Button>
      </DialogActions>
    </>
  );
}
