import { createContext, memo, type ReactNode, useContext, useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { RouteBoundary } from './error_boundary.tsx';
import styles from './navigator.module.css';
import { PageNavigator, StackRoute } from './page_stack.ts';
import { SnackBarHost } from './snack_bar.tsx';
import { useSelect } from './use_select.ts';

export type { NamedPage, PageSpec, RouteGenerator, RouteKind, RouteTransition } from './page_stack.ts';
export { PageNavigator, StackRoute };

const NavigatorContext = createContext<PageNavigator | undefined>(undefined);
const RouteContext = createContext<StackRoute | undefined>(undefined);

export function useNavigator(): PageNavigator {
  const navigator = useContext(NavigatorContext);
  if (!navigator) throw new Error('useNavigator needs a NavigatorView above it');
  return navigator;
}

// What a component sees that is drawn outside of any route: it is alone, in full view.
const nowhere = new PageNavigator({ generate: (name) => ({ name, render: () => null }) }).top;

/** The route that the caller lives in; draws the caller again when the route's place changes. */
export function useRoute(): StackRoute {
  const route = useContext(RouteContext) ?? nowhere;
  useSelect(route, (route) => `${route.isTop}${route.isCovered}${route.isActive}${route.isFirst}${route.phase}`);
  return route;
}

/** Keeps the caller's route from being closed with Back, Escape or a tap beside it while `allowed` is false. */
export function usePopGuard(allowed: boolean, onRefused?: () => void): void {
  const route = useContext(RouteContext) ?? nowhere;
  const guard = useMemo(() => ({ allowed: true }) as { allowed: boolean; onRefused?: () => void }, []);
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
  renderFailure: (tryAgain: () => void, route: StackRoute) => ReactNode;
}

/** Draws the stack. */
export function NavigatorView({ navigator, renderFailure }: NavigatorViewProps) {
  const drawn = useSelect(navigator, (navigator) => navigator.drawn);
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const { top } = navigator;
      if (event.key !== 'Escape' || event.defaultPrevented || top.kind === 'page' || !top.dismissible) return;
      navigator.maybePop();
    };
    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  }, [navigator]);
  return (
    <NavigatorContext value={navigator}>
      <div className={styles.stack}>
        {drawn.map((route) => (
          <RouteLayer key={route.id} route={route} navigator={navigator} renderFailure={renderFailure} />
        ))}
        <SnackBarHost />
      </div>
    </NavigatorContext>
  );
}

const RouteLayer = memo(function RouteLayer({
  route,
  navigator,
  renderFailure,
}: NavigatorViewProps & { route: StackRoute }) {
  const layer = useRef<HTMLDivElement>(null);
  const phase = useSelect(route, (route) => route.phase);
  const isTop = useSelect(route, (route) => route.isTop);
  const isHidden = useSelect(route, (route) => route.isHidden);
  const isAwake = useSelect(route, (route) => route.isAwake);

  // Timers, not the end of the animation: a hidden window runs no animations, but a closed page has to go.
  useEffect(() => {
    if (phase === 'shown') return;
    const still = document.hidden || matchMedia('(prefers-reduced-motion: reduce)').matches;
    const [time, done] =
      phase === 'entering'
        ? [route.motion.enter, () => navigator.arrived(route)]
        : [route.motion.leave, () => navigator.gone(route)];
    const timer = setTimeout(done, still ? 0 : time);
    return () => clearTimeout(timer);
  }, [phase, route, navigator]);

  return (
    <div
      ref={layer}
      className={styles.layer}
      data-kind={route.kind}
      data-phase={phase}
      data-transition={route.transition}
      data-hidden={isHidden || undefined}
      inert={!isTop}
      style={{ '--enter': `${route.motion.enter}ms`, '--leave': `${route.motion.leave}ms` } as React.CSSProperties}
    >
      {isAwake && (
        <RouteContext value={route}>
          <RouteBoundary renderFailure={(tryAgain) => renderFailure(tryAgain, route)}>
            <RouteContent route={route} />
          </RouteBoundary>
        </RouteContext>
      )}
    </div>
  );
});

const RouteContent = memo(function RouteContent({ route }: { route: StackRoute }) {
  return route.render(route);
});
