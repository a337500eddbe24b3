import type { PageNavigator, StackRoute } from '../toolkit/navigator.tsx';
import type { SessionController } from './session_controller.ts';

/**
 * Pages with an address ask the session gate what they may show. What was opened without one (a form, a question, a
 * menu) belongs to whoever was signed in then, and closes when that session ends. Returns what stops this.
 */
export function closeWithSession(navigator: PageNavigator, session: SessionController): () => void {
  const owners = new WeakMap<StackRoute, string | undefined>();
  const remember = () => {
    for (const route of navigator.routes) {
      if (route.name === undefined && !owners.has(route)) owners.set(route, session.owner);
    }
  };
  const close = () => {
    for (const route of navigator.routes.toReversed()) {
      const owner = owners.get(route);
      if (owner !== undefined && owner !== session.owner) route.close();
    }
  };
  const endings = [navigator.addListener(remember), session.addListener(close)];
  return () => {
    for (const end of endings) end();
  };
}
