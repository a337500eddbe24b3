import type { ReactNode } from 'react';
import { Notifier } from './notifier.ts';

export type RouteKind = 'page' | 'dialog' | 'sheet' | 'menu';
export type RouteTransition = 'none' | 'slide';
export type RouteRender = (route: StackRoute) => ReactNode;

/** What a name stands for. The generator may answer with another name than it was asked for (an unknown address). */
export interface NamedPage {
  name: string;
  render: RouteRender;
  transition?: RouteTransition;
}
export type RouteGenerator = (name: string, argument: unknown) => NamedPage;

export interface PageSpec {
  render: RouteRender;
  name?: string;
  argument?: unknown;
  transition?: RouteTransition;
}

/** Milliseconds in which a route comes and goes. The look of it is CSS (navigator.module.css). */
const motionTimes: Record<RouteKind, { enter: number; leave: number }> = {
  page: { enter: 440, leave: 320 },
  dialog: { enter: 180, leave: 140 },
  sheet: { enter: 280, leave: 220 },
  menu: { enter: 140, leave: 100 },
};

interface RouteSetup extends PageSpec {
  kind: RouteKind;
  dismissible?: boolean;
  id?: string;
}

/** One page, dialog, sheet or menu. It notifies when its place in the stack changes. */
export class StackRoute extends Notifier {
  readonly id: string;
  readonly kind: RouteKind;
  readonly name: string | undefined;
  readonly argument: unknown;
  readonly render: RouteRender;
  readonly transition: RouteTransition;
  /** Whether a tap beside it or Escape closes it. */
  readonly dismissible: boolean;
  /** Answers once, when the route leaves the stack. */
  readonly result: Promise<unknown>;

  /** Still on the stack. */
  isActive = true;
  /** Nothing lies over it. */
  isTop = true;
  /** An opaque page lies over it. */
  isCovered = false;
  /** Nothing lies below it. */
  isFirst = false;
  /** A page that has come to rest lies over it: it need not be painted. */
  isHidden = false;
  /** Has been seen. A page restored below another one is built when it is first uncovered. */
  isAwake = false;
  phase: 'entering' | 'shown' | 'leaving' = 'entering';

  readonly guards = new Set<{ allowed: boolean; onRefused?: () => void }>();
  private answer!: (result: unknown) => void;

  constructor(
    private readonly navigator: PageNavigator,
    setup: RouteSetup,
  ) {
    super();
    this.id = setup.id ?? crypto.randomUUID();
    this.kind = setup.kind;
    this.name = setup.name;
    this.argument = setup.argument;
    this.render = setup.render;
    this.transition = setup.transition ?? 'slide';
    this.dismissible = setup.dismissible ?? true;
    this.result = new Promise((resolve) => {
      this.answer = resolve;
    });
  }

  get motion(): { enter: number; leave: number } {
    return this.transition === 'none' ? { enter: 0, leave: 0 } : motionTimes[this.kind];
  }

  /** Takes the route off the stack, wherever it lies there. */
  close(result?: unknown): void {
    this.navigator.remove(this, result);
  }

  /** For the navigator. */
  place(place: Partial<Pick<StackRoute, 'isTop' | 'isCovered' | 'isFirst' | 'isHidden' | 'isAwake' | 'phase'>>): void {
    const changed = Object.entries(place).some(([key, value]) => this[key as keyof StackRoute] !== value);
    if (!changed) return;
    Object.assign(this, place);
    this.notify();
  }

  /** For the navigator. */
  retire(result: unknown): void {
    this.isActive = false;
    this.answer(result);
  }
}

export interface PageNavigatorOptions {
  /** Makes the page of a name. */
  generate: RouteGenerator;
  /** The page that belongs below a page which is opened first (from a link); none ends the chain. */
  parentOf?: (name: string) => string | undefined;
  /** The first page. */
  first?: string;
}

/**
 * The stack of everything that is open. It is the one truth: views draw it, the browser's history follows it.
 * Covered pages stay as they are.
 */
export class PageNavigator extends Notifier {
  /** From the lowest to the topmost. */
  routes: readonly StackRoute[] = [];
  /** The stack and what is still on its way out. */
  drawn: readonly StackRoute[] = [];

  constructor(private readonly options: PageNavigatorOptions) {
    super();
    this.restart([options.first ?? '/']);
  }

  get top(): StackRoute {
    return this.routes[this.routes.length - 1]!;
  }

  get canPop(): boolean {
    return this.routes.length > 1;
  }

  /** Opens the page of a name. */
  open<T = unknown>(name: string, argument?: unknown): Promise<T | undefined> {
    return this.add<T>(this.named(name, argument));
  }

  /** Opens a page that has no address. */
  push<T = unknown>(page: PageSpec): Promise<T | undefined> {
    return this.add<T>(new StackRoute(this, { ...page, kind: 'page' }));
  }

  /** Opens something that lies over the page without covering it. */
  pushPopup<T = unknown>(setup: {
    kind: Exclude<RouteKind, 'page'>;
    render: RouteRender;
    dismissible?: boolean;
  }): Promise<T | undefined> {
    return this.add<T>(new StackRoute(this, setup));
  }

  /** Puts the page of a name in the place of the topmost route, or of another one. */
  replace<T = unknown>(name: string, argument?: unknown, replaced: StackRoute = this.top): Promise<T | undefined> {
    const route = this.named(name, argument);
    const at = this.routes.indexOf(replaced);
    if (at < 0) return this.add<T>(route);
    const below = at === 0 ? this.parentsOf(route.name) : [];
    this.routes = [...this.routes.slice(0, at), ...below, route, ...this.routes.slice(at + 1)];
    const drawnAt = this.drawn.indexOf(replaced);
    // The old page stays below the new one until that has come to rest.
    this.drawn = [...this.drawn.slice(0, drawnAt), ...below, replaced, route, ...this.drawn.slice(drawnAt + 1)];
    replaced.retire(undefined);
    this.settle();
    return route.result as Promise<T | undefined>;
  }

  /** Closes the topmost route without asking it. The first page stays. */
  pop(result?: unknown): void {
    if (this.canPop) this.remove(this.top, result);
  }

  /** Closes the topmost route unless it refuses; tells whether it was closed. */
  maybePop(result?: unknown): boolean {
    if (!this.canPop || !this.allowsPop(this.top)) return false;
    this.pop(result);
    return true;
  }

  /** Asks the route's guards; the first that refuses is told so. */
  allowsPop(route: StackRoute): boolean {
    const refusing = [...route.guards].find((guard) => !guard.allowed);
    refusing?.onRefused?.();
    return !refusing;
  }

  /** Takes any route off the stack; what lies over it stays. The only page there is stays too. */
  remove(route: StackRoute, result?: unknown): void {
    if (!route.isActive || (this.routes.length === 1 && this.routes[0] === route)) return;
    const wasTop = route === this.top;
    this.routes = this.routes.filter((other) => other !== route);
    route.retire(result);
    if (wasTop && route.motion.leave > 0) route.place({ phase: 'leaving', isTop: false });
    else this.drawn = this.drawn.filter((other) => other !== route);
    this.settle();
  }

  /** Closes everything but the first page. */
  popToRoot(): void {
    for (const route of this.routes.slice(1).reverse()) this.remove(route);
  }

  /** The view tells that a route has come to rest. */
  arrived(route: StackRoute): void {
    if (route.phase !== 'entering') return;
    route.place({ phase: 'shown' });
    this.settle();
  }

  /** The view tells that a closed route can't be seen any more. */
  gone(route: StackRoute): void {
    if (route.isActive) return;
    this.drawn = this.drawn.filter((other) => other !== route);
    this.settle();
  }

  /** Replaces the whole stack by the pages of these names; a single one gets its parents below it. */
  restart(names: readonly string[]): void {
    for (const route of this.routes) route.retire(undefined);
    const pages = names.map((name) => this.named(name, undefined));
    this.routes = [...this.parentsOf(pages[0]?.name), ...pages];
    for (const route of this.routes) route.phase = 'shown';
    this.drawn = this.routes;
    this.settle();
  }

  private add<T>(route: StackRoute): Promise<T | undefined> {
    this.routes = [...this.routes, route];
    this.drawn = [...this.drawn, route];
    this.settle();
    return route.result as Promise<T | undefined>;
  }

  private named(name: string, argument: unknown): StackRoute {
    const page = this.options.generate(name, argument);
    return new StackRoute(this, { ...page, argument, kind: 'page' });
  }

  private parentsOf(name: string | undefined): StackRoute[] {
    const parents: StackRoute[] = [];
    const seen = new Set([name]);
    let parent = name === undefined ? undefined : this.options.parentOf?.(name);
    while (parent !== undefined && !seen.has(parent)) {
      seen.add(parent);
      const route = this.named(parent, undefined);
      route.phase = 'shown';
      parents.unshift(route);
      parent = this.options.parentOf?.(parent);
    }
    return parents;
  }

  /** Tells every route its place. */
  private settle(): void {
    let hidden = false;
    let covered = false;
    let topmost = true;
    const replaced: StackRoute[] = [];
    for (const route of this.drawn.toReversed()) {
      if (route.isActive) {
        route.place({
          isTop: topmost,
          isCovered: covered,
          isFirst: route === this.routes[0],
          isHidden: hidden,
          isAwake: route.isAwake || !hidden,
        });
        topmost = false;
        covered ||= route.kind === 'page';
        hidden ||= route.kind === 'page' && (route.phase === 'shown' || route.motion.enter === 0);
      } else if (route.phase !== 'leaving') {
        if (hidden) replaced.push(route);
        else route.place({ isTop: false });
      }
    }
    if (replaced.length > 0) this.drawn = this.drawn.filter((route) => !replaced.includes(route));
    this.notify();
  }
}
