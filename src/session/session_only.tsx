import { type ReactNode, useState } from 'react';
import { useSession } from '../scopes.tsx';
import { useSelect } from '../toolkit/use_select.ts';

/**
 * Shows its content only to whoever was signed in when it opened. A sheet or page that a new session closes is still
 * on its way out then: nothing of it is for the next person.
 */
export function SessionOnly({ children }: { children: ReactNode }) {
  const session = useSession();
  const [owner] = useState(() => session.owner);
  const isSame = useSelect(session, (session) => session.owner === owner);
  return isSame ? children : null;
}
