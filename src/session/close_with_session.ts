import type { PageNavigator, StackRoute } from '../toolkit/navigator.tsx';
import type { SessionController } from './session_controller.ts';

/**
 * Closes what belongs to a session when it ends. Pages with an address stay open, because the session gate decides what
 * they show, so the same user can continue there after signing in again. If a different user signs in, pages that the
 * previous user has seen are removed. Forms, dialogs and menus have no address and close with the session in which they
 * were opened. Returns an unsubscribe function.
 */
export function closeWithSession(navigator: PageNavigator, session: SessionController): () => void {
  const owners = new WeakMap<StackRoute, string | undefined>();
  /** The user who last saw each page. Pages that were opened without a session have no entry. */
  const readers = new WeakMap<StackRoute, string>();
  const isForeign = (route: StackRoute) => (readers.get(route) ?? session.user?.id) !== session.user?.id;
  const remember = () => {
    for (const route of navigator.routes) {
      if (route.name === undefined && !owners.has(route)) owners.set(route, session.owner);
      if (route.name !== undefined && session.user) readers.set(route, session.user.id);
    }
  };
  const close = () => {
    for (const route of navigator.routes.toReversed()) {
      const owner = owners.get(route);
      if (owner !== undefined && owner !== session.owner) route.close();
    }
    if (session.user && navigator.routes.some(isForeign)) {
      const own = navigator.routes.flatMap((route) =>
        route.name === undefined || isForeign(route) ? [] : [route.name],
      );
      navigator.restart(own.length > 0 ? own.map((name) => ({ name })) : [{ name: '/' }]);
    }
    remember();
  };
  const endings = [navigator.addListener(remember), session.addListener(close)];
  return () => {
    for (const end of endings) end();
  };
}
