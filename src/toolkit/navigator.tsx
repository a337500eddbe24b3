import {
  type ComponentType,
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
} from 'react';
import type { RenderFailure } from './error_boundary.tsx';
import { handleEnter } from './keyboard.ts';
import styles from './navigator.module.css';
import { PageNavigator } from './page_stack.ts';
import { RouteLayer } from './route_layer.tsx';
import { SnackBarHost } from './snack_bar.tsx';
import { type PopGuard, StackRoute } from './stack_route.ts';
import { sameShallow, useSelect } from './use_select.ts';

export type { GeneratedRoute } from './page_stack.ts';
export { PageNavigator, StackRoute };

const NavigatorContext = createContext<PageNavigator | undefined>(undefined);
/** The default for components outside of a `NavigatorView`: a route that is on top. */
const RouteContext = createContext(new StackRoute({ remove() {} }, { kind: 'page', render: () => null }));

export function useNavigator(): PageNavigator {
  const navigator = useContext(NavigatorContext);
  if (!navigator) throw new Error('useNavigator needs a NavigatorView above it');
  return navigator;
}

/**
 * The route (page, dialog, sheet or menu) that contains the caller. Re-renders the caller when the route is covered or
 * uncovered.
 */
export function useRoute(): StackRoute {
  const route = useContext(RouteContext);
  useSelect(route, (route) => route.place);
  return route;
}

/**
 * While `allowed` is false, Back, Escape, a tap outside and `maybePop` don't close the route but call `onRefused`.
 * `pop` and `close` ignore the guard. A guarded page also stays mounted when many pages cover it.
 */
export function usePopGuard(allowed: boolean, onRefused?: () => void): void {
  const route = useContext(RouteContext);
  const guard = useRef<PopGuard>({ allowed }).current;
  useLayoutEffect(() => {
    guard.allowed = allowed;
    guard.onRefused = onRefused;
  });
  useLayoutEffect(() => {
    route.guards.add(guard);
    return () => void route.guards.delete(guard);
  }, [route, guard]);
}

/**
 * While `isNeeded`, the page stays mounted even if many pages cover it, for example while it plays or waits for
 * something. Unlike with `usePopGuard`, Back still closes it.
 */
export function useKeepMounted(isNeeded: boolean): void {
  const route = useContext(RouteContext);
  useLayoutEffect(() => {
    if (!isNeeded) return;
    const guard: PopGuard = { allowed: true, keepsMounted: true };
    route.guards.add(guard);
    return () => void route.guards.delete(guard);
  }, [route, isNeeded]);
}

interface NavigatorViewProps {
  navigator: PageNavigator;
  /** Renders the replacement for a page that threw an error. */
  renderFailure: RenderFailure;
  /** Wraps every route without an address: dialogs, sheets, menus and pushed pages. */
  unnamedFrame?: ComponentType<{ children: ReactNode }>;
}

/** Renders the page stack, with the snack bar over it. */
export function NavigatorView({ navigator, renderFailure, unnamedFrame }: NavigatorViewProps) {
  const drawn = useSelect(
    navigator,
    ({ renderedRoutes }) => renderedRoutes.filter((route) => route.isAwake),
    sameShallow,
  );
  const routes = useSelect(navigator, (navigator) => navigator.routes.length);
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !event.defaultPrevented) navigator.top.dismiss();
      handleEnter(event);
    };
    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  }, [navigator]);
  return (
    <NavigatorContext value={navigator}>
      <div className={styles.stack}>
        {drawn.map((route) => (
          <RouteContext key={route.key} value={route}>
            <RouteLayer
              route={route}
              navigator={navigator}
              renderFailure={renderFailure}
              frame={route.name === undefined ? unnamedFrame : undefined}
            />
          </RouteContext>
        ))}
        <SnackBarHost routes={routes} />
      </div>
    </NavigatorContext>
  );
}
