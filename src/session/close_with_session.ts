import type { PageNavigator, StackRoute } from '../toolkit/navigator.tsx';
import type { SessionController } from './session_controller.ts';

/**
 * Pages with an address ask the session gate what they may show: whoever signs in again goes on where they were, and
 * only somebody else begins anew. What was opened without an address (a form, a question, a menu) belongs to whoever was
 * signed in then, and closes when that session ends. Returns what stops this.
 */
export function closeWithSession(navigator: PageNavigator, session: SessionController): () => void {
  const owners = new WeakMap<StackRoute, string | undefined>();
  /** Who has last seen each page. What guests open is nobody's. */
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
