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
import { moveToNextField } from './keyboard.ts';
import styles from './navigator.module.css';
import { PageNavigator } from './page_stack.ts';
import { RouteLayer } from './route_layer.tsx';
import { SnackBarHost } from './snack_bar.tsx';
import { type PopGuard, StackRoute } from './stack_route.ts';
import { sameShallow, useSelect } from './use_select.ts';

export type { GeneratedRoute } from './page_stack.ts';
export { PageNavigator, StackRoute };

const NavigatorContext = createContext<PageNavigator | undefined>(undefined);
/** What a component sees that is drawn outside of the stack: it is alone, in full view. */
const RouteContext = createContext(new StackRoute({ remove() {} }, { kind: 'page', render: () => null }));

export function useNavigator(): PageNavigator {
  const navigator = useContext(NavigatorContext);
  if (!navigator) throw new Error('useNavigator needs a NavigatorView above it');
  return navigator;
}

/** The page, dialog, sheet or menu that the caller lives in; draws the caller again when its place changes. */
export function useRoute(): StackRoute {
  const route = useContext(RouteContext);
  useSelect(route, (route) => route.place);
  return route;
}

/**
 * While `allowed` is false, Back, Escape, a tap beside the route and `maybePop` don't close it; `onRefused` hears of
 * the attempt. `pop` and `close` don't ask.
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

interface NavigatorViewProps {
  navigator: PageNavigator;
  /** What stands in the place of a page that broke. */
  renderFailure: RenderFailure;
  /** Stands around everything that no address leads to: dialogs, sheets, menus, and pages that were only pushed. */
  unnamedFrame?: ComponentType<{ children: ReactNode }>;
}

/** Draws the stack, and the snack bar over it. */
export function NavigatorView({ navigator, renderFailure, unnamedFrame }: NavigatorViewProps) {
  const drawn = useSelect(navigator, ({ drawn }) => drawn.filter((route) => route.isAwake), sameShallow);
  const routes = useSelect(navigator, (navigator) => navigator.routes.length);
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !event.defaultPrevented) navigator.top.dismiss();
      moveToNextField(event);
    };
    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  }, [navigator]);
  return (
    <NavigatorContext value={navigator}>
      <div className={styles.stack}>
        {drawn.map((route) => (
          <RouteContext key={route.id} value={route}>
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
