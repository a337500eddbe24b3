import { Notifier } from './notifier.ts';
import { type PageSpec, type RouteSetup, StackRoute } from './stack_route.ts';

/** What a name stands for. It may carry another name than was asked for, when that one is unknown. */
export interface GeneratedRoute extends PageSpec {
  name: string;
}
type RouteGenerator = (name: string, argument?: unknown) => GeneratedRoute;

interface PageNavigatorOptions {
  /** Makes the page of a name. */
  generate: RouteGenerator;
  /** The page that belongs below one that is opened first, from a link; none (or a repeated one) ends the chain. */
  parentOf?: (name: string) => string | undefined;
  /** The first page. */
  first?: string;
}

/** What is left of a page in the browser's history. */
export interface RouteRemains {
  id?: string;
  name: string;
}

/** How many covered routes stay as they are in any case. Each costs memory, and time whenever the page changes. */
const keptBelow = 5;

/**
 * The stack of everything that is open: pages, dialogs, sheets, menus. It is the one truth; the view draws it and the
 * browser's history follows it. Covered pages stay as they are; those far below are built again when Back uncovers them.
 */
export class PageNavigator extends Notifier {
  /** From the lowest to the topmost; never empty. */
  routes: readonly StackRoute[] = [];
  /** The stack and, at their old places, the routes that are still on their way out. */
  drawn: readonly StackRoute[] = [];
  /** Something lies over the whole stack: it hears of Back in place of whatever page is the topmost by then. */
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

  /** Opens the page of a name; the promise gives what it is closed with. */
  open<T = unknown>(name: string, argument?: unknown): Promise<T | undefined> {
    return this.add<T>(this.named({ name }, argument));
  }

  /** Opens a page that has no address of its own. */
  push<T = unknown>(page: PageSpec): Promise<T | undefined> {
    return this.add<T>(new StackRoute(this, { ...page, kind: 'page' }));
  }

  /** Opens something that lies over the page without covering it. */
  pushPopup<T = unknown>(popup: Pick<RouteSetup, 'kind' | 'render' | 'dismissible'>): Promise<T | undefined> {
    return this.add<T>(new StackRoute(this, popup));
  }

  /** Puts the page of a name in the place of the topmost route, or of the one given. */
  replace<T = unknown>(name: string, argument?: unknown, replaced: StackRoute = this.top): Promise<T | undefined> {
    const route = this.named({ name }, argument);
    const at = this.routes.indexOf(replaced);
    if (at < 0) return this.add<T>(route);
    const below = at === 0 ? this.parentsOf(route) : [];
    this.routes = this.routes.toSpliced(at, 1, ...below, route);
    // The old page stays below the new one until that has come to rest.
    this.drawn = this.drawn.toSpliced(this.drawn.indexOf(replaced), 1, ...below, replaced, route);
    replaced.retire(undefined);
    this.settle();
    return route.result as Promise<T | undefined>;
  }

  /**
   * Lets the page of a route show what another name of the same kind stands for. Nothing moves: it keeps its place, its
   * frame and its entry in the browser's history.
   */
  turn(route: StackRoute, name: string): void {
    route.turnInto(this.options.generate(name));
    this.notify();
  }

  /** Closes the topmost route without asking it. The first page stays. */
  pop(result?: unknown): void {
    this.remove(this.top, result);
  }

  /** Closes the topmost route unless it refuses; tells whether it was closed. */
  maybePop(result?: unknown): boolean {
    if (this.onBackAbove) {
      this.onBackAbove();
      return false;
    }
    if (!this.canPop || !this.top.agreesToClose()) return false;
    this.pop(result);
    return true;
  }

  /** Takes any route off the stack; what lies over it stays. The only page there is stays too. */
  remove(route: StackRoute, result?: unknown): void {
    if (!route.isActive || !this.canPop) return;
    const isSeen = route === this.top && route.motion.leave > 0;
    this.routes = this.routes.filter((other) => other !== route);
    route.retire(result);
    if (isSeen) route.move({ phase: 'leaving', isTop: false });
    else this.drawn = this.drawn.filter((other) => other !== route);
    this.settle();
  }

  /** Begins anew with these pages; a lone one gets its parents below it. */
  restart(pages: readonly RouteRemains[]): void {
    const old = this.routes;
    const routes = pages.map((page) => this.named(page));
    this.routes = [...this.parentsOf(routes[0]!), ...routes];
    for (const route of this.routes) route.move({ phase: 'shown' });
    this.drawn = this.routes;
    for (const route of old) route.retire(undefined);
    this.settle();
  }

  /** Opens pages again that the browser's history still knows, as the same routes to it. */
  reopen(pages: readonly RouteRemains[]): void {
    for (const page of pages) void this.add(this.named(page));
  }

  /** The view tells that a route has come to rest. */
  arrived(route: StackRoute): void {
    if (route.phase !== 'entering') return;
    route.move({ phase: 'shown' });
    this.settle();
  }

  /** The view tells that a closed route has left the screen. */
  gone(route: StackRoute): void {
    if (route.isActive) return;
    this.drawn = this.drawn.filter((other) => other !== route);
    this.settle();
  }

  private add<T>(route: StackRoute): Promise<T | undefined> {
    this.routes = [...this.routes, route];
    this.drawn = [...this.drawn, route];
    this.settle();
    return route.result as Promise<T | undefined>;
  }

  private named({ name, id }: RouteRemains, argument?: unknown): StackRoute {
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

  /** Tells every route its place, from the topmost down. */
  private settle(): void {
    let isTop = true;
    let isCovered = false;
    let isHidden = false;
    let hidden = 0;
    /** Whoever opened something without a name may wait for its answer. */
    let mayWait = false;
    for (const route of this.drawn.toReversed()) {
      if (!route.isActive) {
        // One that was replaced waits for its successor to cover it.
        if (isHidden && route.phase !== 'leaving') this.drawn = this.drawn.filter((other) => other !== route);
        continue;
      }
      const isAwake = !isHidden || (route.isAwake && (hidden < keptBelow || mayWait || !route.canBeRebuilt));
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
