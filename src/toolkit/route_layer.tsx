import { type ComponentType, type CSSProperties, memo, type ReactNode, useEffect, useRef } from 'react';
import { ErrorBoundary, type RenderFailure } from './error_boundary.tsx';
import { LoadingPlace } from './lazy_component.tsx';
import { prefersReducedMotion } from './media_queries.ts';
import styles from './navigator.module.css';
import type { PageNavigator } from './page_stack.ts';
import { Spinner } from './progress.tsx';
import type { StackRoute } from './stack_route.ts';
import { useFocusRestore } from './use_focus_restore.ts';
import { useSelect } from './use_select.ts';

interface RouteLayerProps {
  route: StackRoute;
  navigator: PageNavigator;
  renderFailure: RenderFailure;
  frame: ComponentType<{ children: ReactNode }> | undefined;
}

/** The layer of one route. All layers except the top one are inert, which makes a focus trap unnecessary. */
export const RouteLayer = memo(function RouteLayer({ route, navigator, renderFailure, frame }: RouteLayerProps) {
  const layer = useRef<HTMLDivElement>(null);
  const { phase, isTop, isFirst, isHidden } = useSelect(route, (route) => route.place);
  useMotionEnd(route, phase, navigator);
  useFocusRestore(layer, isTop, isFirst);
  const { enter, leave } = route.motion;
  return (
    <div
      ref={layer}
      className={styles.layer}
      data-kind={route.kind}
      data-phase={phase}
      data-transition={route.transition}
      data-hidden={isHidden || undefined}
      inert={!isTop}
      tabIndex={-1}
      style={{ '--enter': `${enter}ms`, '--leave': `${leave}ms` } as CSSProperties}
    >
      <ErrorBoundary renderFailure={renderFailure}>
        <LoadingPlace value={loading}>
          <RouteContent route={route} frame={frame} />
        </LoadingPlace>
      </ErrorBoundary>
    </div>
  );
});

/** A separate component, so that a page doesn't re-render when it is covered or moves. */
const RouteContent = memo(function RouteContent({ route, frame: Frame }: Pick<RouteLayerProps, 'route' | 'frame'>) {
  const content = useSelect(route, (route) => route.render)(route);
  return Frame ? <Frame>{content}</Frame> : content;
});

const loading = (
  <div className={styles.loading}>
    <Spinner size={24} />
  </div>
);

/**
 * Tells the stack when a route's opening or closing animation has ended. Uses a timer instead of `transitionend`,
 * because a hidden window runs no animations.
 */
function useMotionEnd(route: StackRoute, phase: StackRoute['phase'], navigator: PageNavigator): void {
  useEffect(() => {
    if (phase === 'shown') return;
    const isStill = document.hidden || prefersReducedMotion();
    const time = phase === 'entering' ? route.motion.enter : route.motion.leave;
    const timer = setTimeout(
      () => (phase === 'entering' ? navigator.onEntered(route) : navigator.onExited(route)),
      isStill ? 0 : time,
    );
    return () => clearTimeout(timer);
  }, [route, phase, navigator]);
}
