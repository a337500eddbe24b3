import { Notifier } from './notifier.ts';
import { type PageSpec, type RouteSetup, StackRoute } from './stack_route.ts';

/** The page for a name. Its own `name` differs from the requested one when that is unknown. */
export interface GeneratedRoute extends PageSpec {
  name: string;
}
type RouteGenerator = (name: string, argument?: unknown) => GeneratedRoute;

interface PageNavigatorOptions {
  /** Creates the page for a name. */
  generate: RouteGenerator;
  /**
   * The page that goes below one that is opened by a deep link. The chain ends at `undefined` or at a repeated name.
   */
  parentOf?: (name: string) => string | undefined;
  /** The name of the initial page. */
  first?: string;
}

/** What the browser's history stores about a page. */
export interface StoredRoute {
  id?: string;
  name: string;
}

/** How many hidden routes always stay mounted. Each one costs memory, and time whenever the page changes. */
const minMountedRoutes = 5;

/**
 * The stack of all open pages, dialogs, sheets and menus. `NavigatorView` renders it, and the browser's history follows
 * it. Covered pages stay mounted near the top. Those further down are unmounted, and rebuilt when Back uncovers them.
 */
export class PageNavigator extends Notifier {
  /** Lowest first; never empty. */
  routes: readonly StackRoute[] = [];
  /** The stack, and in between the closed routes whose animation is still running. */
  renderedRoutes: readonly StackRoute[] = [];
  /** Called instead of closing the top page while something covers the whole stack, such as a call. */
  onBackAbove: (() => void) | undefined;

  constructor(private readonly options: PageNavigatorOptions) {
    super();
    this.restart([{ name: options.first ?? '/' }]);
  }

  get top(): StackRoute {
    return this.routes[this.routes.length - 1]!;
  }

  get canPop(): boolean {
    return this.routes.length > 1;
  }

  /** Opens the page of a name. Resolves with the value that it is closed with. */
  open<T = unknown>(name: string, argument?: unknown): Promise<T | undefined> {
    return this.add<T>(this.named({ name }, argument));
  }

  /** Opens a page without an address. */
  push<T = unknown>(page: PageSpec): Promise<T | undefined> {
    return this.add<T>(new StackRoute(this, { ...page, kind: 'page' }));
  }

  /** Opens a dialog, sheet or menu. The page below stays visible. */
  pushPopup<T = unknown>(popup: Pick<RouteSetup, 'kind' | 'render' | 'dismissible'>): Promise<T | undefined> {
    return this.add<T>(new StackRoute(this, popup));
  }

  /** Replaces the top route, or the given one, with the page of a name. */
  replace<T = unknown>(name: string, argument?: unknown, replaced: StackRoute = this.top): Promise<T | undefined> {
    const route = this.named({ name }, argument);
    const at = this.routes.indexOf(replaced);
    if (at < 0) return this.add<T>(route);
    const below = at === 0 ? this.parentsOf(route) : [];
    this.routes = this.routes.toSpliced(at, 1, ...below, route);
    // The old page stays visible below the new one until the transition ends.
    this.renderedRoutes = this.renderedRoutes.toSpliced(
      this.renderedRoutes.indexOf(replaced),
      1,
      ...below,
      replaced,
      route,
    );
    replaced.retire(undefined);
    this.settle();
    return route.result as Promise<T | undefined>;
  }

  /** Changes which name a route shows, without a transition. The route keeps its place and its history entry. */
  replaceInPlace(route: StackRoute, name: string): void {
    route.replaceContent(this.options.generate(name));
    this.notify();
  }

  /** Closes the top route and ignores its guards. The first page can't be closed. */
  pop(result?: unknown): void {
    this.remove(this.top, result);
  }

  /** Closes the top route unless a guard refuses. Returns whether it was closed. */
  maybePop(): boolean {
    if (this.onBackAbove) {
      this.onBackAbove();
      return false;
    }
    if (!this.canPop || !this.top.askGuards()) return false;
    this.pop();
    return true;
  }

  /** Removes any route; those above it stay. The only remaining page can't be removed. */
  remove(route: StackRoute, result?: unknown): void {
    if (!route.isActive || !this.canPop) return;
    const isVisible = route === this.top && route.motion.leave > 0;
    this.routes = this.routes.filter((other) => other !== route);
    route.retire(result);
    if (isVisible) route.move({ phase: 'leaving', isTop: false });
    else this.renderedRoutes = this.renderedRoutes.filter((other) => other !== route);
    this.settle();
  }

  /** Replaces the whole stack with these pages. The parents of the first one are added below it. */
  restart(pages: readonly StoredRoute[]): void {
    const old = this.routes;
    const routes = pages.map((page) => this.named(page));
    this.routes = [...this.parentsOf(routes[0]!), ...routes];
    for (const route of this.routes) route.move({ phase: 'shown' });
    this.renderedRoutes = this.routes;
    for (const route of old) route.retire(undefined);
    this.settle();
  }

  /** Opens pages from the browser's history again. They keep their ids, so that their entries still match. */
  reopen(pages: readonly StoredRoute[]): void {
    for (const page of pages) void this.add(this.named(page));
  }

  /** Called by the view when a route's opening animation has ended. */
  onEntered(route: StackRoute): void {
    if (route.phase !== 'entering') return;
    route.move({ phase: 'shown' });
    this.settle();
  }

  /** Called by the view when a route's closing animation has ended. */
  onExited(route: StackRoute): void {
    if (route.isActive) return;
    this.renderedRoutes = this.renderedRoutes.filter((other) => other !== route);
    this.settle();
  }

  private add<T>(route: StackRoute): Promise<T | undefined> {
    this.routes = [...this.routes, route];
    this.renderedRoutes = [...this.renderedRoutes, route];
    this.settle();
    return route.result as Promise<T | undefined>;
  }

  private named({ name, id }: StoredRoute, argument?: unknown): StackRoute {
    return new StackRoute(this, { argument, ...this.options.generate(name, argument), kind: 'page', id });
  }

  private parentsOf(page: StackRoute): StackRoute[] {
    const parents: StackRoute[] = [];
    let child = page;
    for (;;) {
      const name = child.name === undefined ? undefined : this.options.parentOf?.(child.name);
      if (name === undefined || name === page.name || parents.some((known) => known.name === name)) return parents;
      child = this.named({ name });
      child.move({ phase: 'shown' });
      parents.unshift(child);
    }
  }

  /** Updates the `place` of every route, from the top down. */
  private settle(): void {
    let isTop = true;
    let isCovered = false;
    let isHidden = false;
    let hidden = 0;
    /** A page below a route without a name may be waiting for its result, so it must stay mounted. */
    let mayWait = false;
    for (const route of this.renderedRoutes.toReversed()) {
      if (!route.isActive) {
        // A replaced route stays until its successor covers it, or is closed before that.
        if ((isHidden || !isCovered) && route.phase !== 'leaving')
          this.renderedRoutes = this.renderedRoutes.filter((other) => other !== route);
        continue;
      }
      const isAwake = !isHidden || (route.isAwake && (hidden < minMountedRoutes || mayWait || !route.canBeRebuilt));
      route.move({ isTop, isCovered, isHidden, isAwake, isFirst: route === this.routes[0] });
      if (isHidden) hidden++;
      mayWait = route.name === undefined;
      isTop = false;
      isCovered ||= route.kind === 'page';
      isHidden ||= route.kind === 'page' && (route.phase === 'shown' || route.motion.enter === 0);
    }
    this.notify();
  }
}
