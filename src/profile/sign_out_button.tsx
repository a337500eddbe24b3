import Logout from '@mui/icons-material/LogoutRounded';
import { useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { confirmSignOut } from '../session/sign_out_question.tsx';
import { Button } from '../toolkit/button.tsx';
import { useNavigator, useRoute } from '../toolkit/navigator.tsx';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { useSelect } from '../toolkit/use_select.ts';

export function SignOutButton({ className }: { className?: string }) {
  const tr = useTr();
  const session = useSession();
  const navigator = useNavigator();
  const route = useRoute();
  const busy = useSelect(session, (session) => session.busy);
  const signOut = async () => {
    const { owner } = session;
    if (!(await confirmSignOut(navigator, session))) return;
    await session.signOut();
    // The profile shows the error itself. On any other page, the user would believe that the sign-out was successful.
    if (!route.isTop && session.owner === owner && session.message) showSnackBar(session.message);
  };
  return (
    <Button
      className={className}
      variant="outlined"
      startIcon={!busy && <Logout />}
      busy={busy}
      busyLabel={tr('Sair da conta')}
      onClick={() => void signOut()}
    >
      {tr('Sair da conta')}
    </Button>
  );
}
