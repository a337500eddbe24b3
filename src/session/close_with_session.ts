import type { PageNavigator, StackRoute } from '../toolkit/navigator.tsx';
import { PageReaders } from './page_readers.ts';
import type { SessionController } from './session_controller.ts';

/**
 * Closes what belongs to a session when it ends. Pages with an address stay open, because the session gate decides what
 * they show, so the same user can continue there after signing in again. If a different user signs in, pages that the
 * previous user has seen are removed, also when a reload or Forward opens them again. Forms, dialogs and menus have no
 * address and close with the session in which they were opened. Returns an unsubscribe function.
 */
export function closeWithSession(navigator: PageNavigator, session: SessionController): () => void {
  const owners = new WeakMap<StackRoute, string | undefined>();
  /** Pages that were only seen without a session have no entry. */
  const readers = new PageReaders();
  const isForeign = (route: StackRoute) => (readers.of(route) ?? session.user?.id) !== session.user?.id;

  const removeForeignPages = () => {
    const { routes } = navigator;
    if (!session.user || !routes.some(isForeign)) return;
    if (!isForeign(routes[0]!)) {
      for (const route of routes.filter(isForeign)) route.close();
      return;
    }
    // The lowest page can't be closed. Restarting also puts the parent pages below what is left.
    const own = routes.flatMap((route) => (route.name === undefined || isForeign(route) ? [] : [route.name]));
    navigator.restart(own.length > 0 ? own.map((name) => ({ name })) : [{ name: '/' }]);
  };
  const remember = () => {
    removeForeignPages();
    for (const route of navigator.routes) {
      if (route.name === undefined && !owners.has(route)) owners.set(route, session.owner);
    }
    const pages = navigator.routes.filter(({ name }) => name !== undefined);
    if (session.user) readers.remember(pages, session.user.id);
  };
  const close = () => {
    for (const route of navigator.routes.toReversed()) {
      const owner = owners.get(route);
      if (owner !== undefined && owner !== session.owner) route.close();
    }
    remember();
  };
  const endings = [navigator.subscribe(remember), session.subscribe(close)];
  return () => {
    for (const end of endings) end();
  };
}
