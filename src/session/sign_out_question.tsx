import { DialogActions, DialogContent, DialogContentText, DialogTitle } from '@mui/material';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';

/** `endsLive`: they are on the air, and won't be any more. */
export async function askBeforeSignOut(navigator: PageNavigator, endsLive: boolean): Promise<boolean> {
  const answer = await showOrvikDialog<boolean>(navigator, (route) => (
    <SignOutQuestion endsLive={endsLive} onAnswer={(answer) => route.close(answer)} />
  ));
  return answer === true;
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
