import type { ReactNode } from 'react';
import { Notifier } from './notifier.ts';

type RouteKind = 'page' | 'dialog' | 'sheet' | 'menu';
type RouteTransition = 'none' | 'slide';

export interface PageSpec {
  render: (route: StackRoute) => ReactNode;
  name?: string;
  /** An object for the page, such as a running controller. Kept in memory only, so it is lost on reload. */
  argument?: unknown;
  transition?: RouteTransition;
}

export interface RouteSetup extends PageSpec {
  kind: RouteKind;
  dismissible?: boolean;
  id?: string;
}

/** Durations of the opening and closing animations in milliseconds. The animations themselves are in CSS. */
const motions: Record<RouteKind, { enter: number; leave: number }> = {
  page: { enter: 440, leave: 320 },
  dialog: { enter: 180, leave: 120 },
  sheet: { enter: 280, leave: 200 },
  menu: { enter: 140, leave: 90 },
};
const noMotion = { enter: 0, leave: 0 };

interface Place {
  /** On the stack, so not closed yet. */
  isActive: boolean;
  isTop: boolean;
  /** A page lies over this route. */
  isCovered: boolean;
  isFirst: boolean;
  /** The page over this route has finished its opening animation, so nothing of this route is visible. */
  isHidden: boolean;
  /** Mounted. Pages far below the top, and those restored below another page, are rebuilt when they are uncovered. */
  isAwake: boolean;
  phase: 'entering' | 'shown' | 'leaving';
}

/** Stops Back, Escape and a tap outside from closing a route; see `usePopGuard`. */
export interface PopGuard {
  allowed: boolean;
  /** See `useKeepMounted`. */
  keepsMounted?: boolean;
  onRefused?: () => void;
}

/** The part of `PageNavigator` that a route needs. */
interface Stack {
  remove(route: StackRoute, result?: unknown): void;
}

let created = 0;

/** A page, dialog, sheet or menu on the stack. Notifies when its `place` changes. */
export class StackRoute extends Notifier implements Place {
  readonly id: string;
  /** Unlike `id`, a page that is opened again with Forward gets a new one, because the old page may still be closing. */
  readonly key = created++;
  readonly kind: RouteKind;
  name: string | undefined;
  readonly argument: unknown;
  render: PageSpec['render'];
  readonly transition: RouteTransition;
  /** Whether Escape, a tap outside or pulling it down closes a popup. */
  readonly dismissible: boolean;
  /** Resolves as soon as the route is closed. */
  readonly result: Promise<unknown>;
  readonly guards = new Set<PopGuard>();

  /** Replaced instead of changed in place, so that views can compare it. */
  place: Readonly<Place> = {
    isActive: true,
    isTop: true,
    isCovered: false,
    isFirst: true,
    isHidden: false,
    isAwake: false,
    phase: 'entering',
  };
  private resolveResult!: (result: unknown) => void;

  constructor(
    private readonly stack: Stack,
    setup: RouteSetup,
  ) {
    super();
    // `crypto.randomUUID` doesn't exist on pages opened over plain HTTP.
    this.id = setup.id ?? crypto.getRandomValues(new Uint32Array(4)).join('-');
    this.kind = setup.kind;
    this.name = setup.name;
    this.argument = setup.argument;
    this.render = setup.render;
    this.transition = setup.transition ?? 'slide';
    this.dismissible = setup.dismissible ?? true;
    this.result = new Promise((resolve) => {
      this.resolveResult = resolve;
    });
  }

  get isActive() {
    return this.place.isActive;
  }
  get isTop() {
    return this.place.isTop;
  }
  get isCovered() {
    return this.place.isCovered;
  }
  get isFirst() {
    return this.place.isFirst;
  }
  get isHidden() {
    return this.place.isHidden;
  }
  get isAwake() {
    return this.place.isAwake;
  }
  get phase() {
    return this.place.phase;
  }

  get motion(): { enter: number; leave: number } {
    return this.transition === 'none' ? noMotion : motions[this.kind];
  }

  /** Whether the route may be unmounted: it has a name to rebuild it from, and no guard that needs it. */
  get canBeRebuilt(): boolean {
    return this.name !== undefined && [...this.guards].every(({ allowed, keepsMounted }) => allowed && !keepsMounted);
  }

  /** Removes the route from the stack, wherever it is, and ignores its guards. */
  close(result?: unknown): void {
    this.stack.remove(this, result);
  }

  /** Closes a popup after Escape, a tap outside or a pull, if it allows that. */
  dismiss(): void {
    if (this.kind !== 'page' && this.dismissible && this.isTop && this.askGuards()) this.close();
  }

  /** Whether all guards allow closing. Calls `onRefused` of the newest guard that doesn't. */
  askGuards(): boolean {
    const refusing = [...this.guards].findLast(({ allowed }) => !allowed);
    refusing?.onRefused?.();
    return refusing === undefined;
  }

  /** Only called by the stack. */
  replaceContent({ name, render }: PageSpec): void {
    this.name = name;
    this.render = render;
    this.notify();
  }

  /** Only called by the stack. */
  move(changes: Partial<Place>): void {
    const place = { ...this.place, ...changes };
    if ((Object.keys(changes) as Array<keyof Place>).every((key) => place[key] === this.place[key])) return;
    this.place = place;
    this.notify();
  }

  /** Only called by the stack. */
  retire(result: unknown): void {
    this.resolveResult(result);
    this.move({ isActive: false });
  }
}
