import { type ReactNode, useContext, useEffect } from 'react';
import { AppScope } from '../scopes.tsx';
import { useRoute } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import type { SessionController } from './session_controller.ts';

interface ProfileSessionGuardProps {
  session: SessionController;
  /** Who was signed in when the route was opened. */
  owner: string | undefined;
  /** The client's `sessionGeneration` at that moment. */
  sessionGeneration: number;
  /** Closes a full page too; dialogs, sheets and menus are always closed. */
  closePage?: boolean;
  children: ReactNode;
}

/**
 * Shows what belongs to one person's session for as long as that session lasts. Then it shows nothing any more and
 * closes the route that it stands in.
 */
export function ProfileSessionGuard({
  session,
  owner,
  sessionGeneration,
  closePage = false,
  children,
}: ProfileSessionGuardProps) {
  const route = useRoute();
  const scope = useContext(AppScope);
  const isSameSession = useSelect(
    session,
    ({ phase, user, api }) =>
      phase === 'authenticated' && user?.id === owner && api.sessionGeneration === sessionGeneration,
  );
  const isOver = !isSameSession || (scope !== undefined && scope.session !== session);
  const { kind, isActive, isFirst } = route;
  useEffect(() => {
    if (isOver && isActive && (kind !== 'page' || (closePage && !isFirst))) route.close();
  }, [isOver, isActive, kind, closePage, isFirst, route]);
  return isOver ? null : children;
}
