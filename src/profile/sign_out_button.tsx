import Logout from '@mui/icons-material/LogoutRounded';
import { useSession } from '../scopes.tsx';
import { findOwnLive } from '../session/own_live.ts';
import { askBeforeSignOut } from '../session/sign_out_question.tsx';
import { Button } from '../toolkit/button.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { BusyLabel } from '../widgets/cards_and_notices.tsx';

export function SignOutButton({ className }: { className?: string }) {
  const session = useSession();
  const navigator = useNavigator();
  const busy = useSelect(session, (session) => session.busy);
  const signOut = async () => {
    const { owner, user } = session;
    const endsLive = user !== undefined && (await findOwnLive(user.id)) !== undefined;
    const confirmed = await askBeforeSignOut(navigator, endsLive);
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
