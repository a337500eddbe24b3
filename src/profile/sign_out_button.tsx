import Logout from '@mui/icons-material/LogoutRounded';
import { DialogActions, DialogContent, DialogContentText, DialogTitle } from '@mui/material';
import { useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { Button } from '../toolkit/button.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { BusyLabel } from '../widgets/cards_and_notices.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';

export function SignOutButton({ className }: { className?: string }) {
  const session = useSession();
  const navigator = useNavigator();
  const busy = useSelect(session, (session) => session.busy);
  const signOut = async () => {
    const { owner } = session;
    const confirmed = await showOrvikDialog<boolean>(navigator, (route) => (
      <SignOutQuestion onAnswer={(answer) => route.close(answer)} />
    ));
    if (confirmed && session.owner === owner) await session.signOut();
  };
  return (
    <Button
      className={className}
      variant="outlined"
      startIcon={!busy && <Logout />}
      disabled={busy}
      onClick={() => void signOut()}
    >
      <BusyLabel label="Sair da conta" busy={busy} />
    </Button>
  );
}

function SignOutQuestion({ onAnswer }: { onAnswer: (confirmed: boolean) => void }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>{tr('Sair da sua conta?')}</DialogTitle>
      <DialogContent>
        <DialogContentText>
          {tr('Você poderá entrar novamente usando uma das formas de acesso disponíveis.')}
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
