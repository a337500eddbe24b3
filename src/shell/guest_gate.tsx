/*
 * Fills the place of a members' page with an invitation to sign in, whose button asks the session
 * for the login instead of navigating itself.
 */
import Person from '@mui/icons-material/PersonRounded';
import { useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { Button } from '../toolkit/button.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { EmptyPanel } from '../widgets/cards_and_notices.tsx';

/** Shown to guests instead of a page for members. */
export function GuestGate() {
  const tr = useTr();
  const session = useSession();
  // Selected from the session, so that the button's state and its text follow the options together
  // when they change.
  const hasLogin = useSelect(session, (session) => session.authOptions.hasLogin);
  return (
    <EmptyPanel
      icon={Person}
      title="A conexão começa com você."
      body={tr('Entre na sua conta para participar, acompanhar sua comunidade e acessar este espaço.')}
      action={
        <Button variant="contained" disabled={!hasLogin} onClick={() => session.requestLogin()}>
          {hasLogin ? tr('Entrar no Orvik') : tr('Acesso temporariamente indisponível')}
        </Button>
      }
    />
  );
}
