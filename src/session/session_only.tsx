import { type ReactNode, useState } from 'react';
import { useSession } from '../scopes.tsx';
import { useSelect } from '../toolkit/use_select.ts';

/**
 * Shows its content only in the session in which it was opened. When a session ends, its sheets and pages are still
 * visible during their closing animation, and the next user must not see them.
 */
export function SessionOnly({ children }: { children: ReactNode }) {
  const session = useSession();
  const [owner] = useState(() => session.owner);
  const isSame = useSelect(session, (session) => session.owner === owner);
  return isSame ? children : null;
}
