import { useEffect, useState } from 'react';
import { useDrafts, useSession } from '../../scopes.tsx';
import { useKeepMounted } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { AuthFrame } from './auth_frame.tsx';
import { DemoAuthScreen } from './demo_auth_screen.tsx';
import { SignInFlow } from './sign_in_flow.ts';
import { SignInForm } from './sign_in_form.tsx';

/** The sign-in page, shown in place of a page that requires a session. `reason` says what the session is needed for. */
export function AuthScreen({ reason }: { reason?: string }) {
  const session = useSession();
  const drafts = useDrafts();
  const [flow] = useState(() => new SignInFlow(session, drafts));
  useEffect(() => flow.open(), [flow]);
  useKeepMounted(useSelect(flow, (flow) => flow.holdsTicket));
  const demo = useSelect(session, (session) => session.api.demoOptions);
  const [wantsOwnAccount, setWantsOwnAccount] = useState(false);

  if (demo.enabled && !(wantsOwnAccount && demo.ownAccountsEnabled)) {
    return <DemoAuthScreen onOwnAccount={() => setWantsOwnAccount(true)} />;
  }
  return (
    <AuthFrame>
      <SignInForm flow={flow} reason={reason} onBackToPersonas={() => setWantsOwnAccount(false)} />
    </AuthFrame>
  );
}
