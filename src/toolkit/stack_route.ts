import type { ReactNode } from 'react';
import { Notifier } from './notifier.ts';

type RouteKind = 'page' | 'dialog' | 'sheet' | 'menu';
type RouteTransition = 'none' | 'slide';

export interface PageSpec {
  render: (route: StackRoute) => ReactNode;
  name?: string;
  /** Anything living that the page needs; it stays in memory. */
  argument?: unknown;
  transition?: RouteTransition;
}

export interface RouteSetup extends PageSpec {
  kind: RouteKind;
  dismissible?: boolean;
  id?: string;
}

/** Milliseconds in which a route comes and goes. What that looks like is CSS. */
const motions: Record<RouteKind, { enter: number; leave: number }> = {
  page: { enter: 440, leave: 320 },
  dialog: { enter: 180, leave: 120 },
  sheet: { enter: 280, leave: 200 },
  menu: { enter: 140, leave: 90 },
};
const noMotion = { enter: 0, leave: 0 };

interface Place {
  /** Still on the stack. */
  isActive: boolean;
  /** Nothing lies over it. */
  isTop: boolean;
  /** An opaque page lies over it. */
  isCovered: boolean;
  /** Nothing lies below it. */
  isFirst: boolean;
  /** The page over it has come to rest, so that nothing of this one can be seen. */
  isHidden: boolean;
  /** Is drawn. Pages far below the top, and those restored below another one, are built when they are uncovered. */
  isAwake: boolean;
  phase: 'entering' | 'shown' | 'leaving';
}

/** What keeps a route from being closed with Back, Escape or a tap beside it. */
export interface PopGuard {
  allowed: boolean;
  onRefused?: () => void;
}

/** What a route needs from the stack it lies on. */
interface Stack {
  remove(route: StackRoute, result?: unknown): void;
}

/** One page, dialog, sheet or menu. It notifies when its place changes. */
export class StackRoute extends Notifier implements Place {
  readonly id: string;
  readonly kind: RouteKind;
  name: string | undefined;
  readonly argument: unknown;
  render: PageSpec['render'];
  readonly transition: RouteTransition;
  /** Whether a tap beside it, Escape or a pull closes it. */
  readonly dismissible: boolean;
  /** Answers once, as soon as the route is off the stack. */
  readonly result: Promise<unknown>;
  readonly guards = new Set<PopGuard>();

  /** Replaced as a whole, so that views can compare it. */
  place: Readonly<Place> = {
    isActive: true,
    isTop: true,
    isCovered: false,
    isFirst: true,
    isHidden: false,
    isAwake: false,
    phase: 'entering',
  };
  private answer!: (result: unknown) => void;

  constructor(
    private readonly stack: Stack,
    setup: RouteSetup,
  ) {
    super();
    // Not randomUUID, which a page opened over plain http lacks.
    this.id = setup.id ?? crypto.getRandomValues(new Uint32Array(4)).join('-');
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

  /** Its name leads to the same page again, and nothing in it would be lost that it doesn't want to be closed with. */
  get canBeRebuilt(): boolean {
    return this.name !== undefined && [...this.guards].every(({ allowed }) => allowed);
  }

  /** Takes the route off the stack, wherever it lies there, without asking its guards. */
  close(result?: unknown): void {
    this.stack.remove(this, result);
  }

  /** Closes a dialog, sheet or menu that the person turns away from, if it lets them. */
  dismiss(): void {
    if (this.kind !== 'page' && this.dismissible && this.isTop && this.agreesToClose()) this.close();
  }

  /** Asks the guards; of those that refuse, the newest is told so. */
  agreesToClose(): boolean {
    const refusing = [...this.guards].findLast(({ allowed }) => !allowed);
    refusing?.onRefused?.();
    return refusing === undefined;
  }

  /** For the stack. */
  turnInto({ name, render }: PageSpec): void {
    this.name = name;
    this.render = render;
    this.notify();
  }

  /** For the stack. */
  move(changes: Partial<Place>): void {
    const place = { ...this.place, ...changes };
    if ((Object.keys(changes) as Array<keyof Place>).every((key) => place[key] === this.place[key])) return;
    this.place = place;
    this.notify();
  }

  /** For the stack. */
  retire(result: unknown): void {
    this.answer(result);
    this.move({ isActive: false });
  }
}
