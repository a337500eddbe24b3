import type { PageNavigator, RouteRemains } from './page_stack.ts';
import type { StackRoute } from './stack_route.ts';

/** What every entry of the browser's history remembers: the whole stack as it was, from the lowest route up. */
type Snapshot = ReadonlyArray<{ id: string; name?: string }>;

function snapshotOf(entry: NavigationHistoryEntry): Snapshot | undefined {
  // Going to the entry of another document would load that document.
  return entry.sameDocument ? (entry.getState() as { routes?: Snapshot } | undefined)?.routes : undefined;
}

/** How many routes of the stack, counted from the lowest, the entry tells; -1 when it tells another story. */
function matching(entry: NavigationHistoryEntry, routes: readonly StackRoute[]): number {
  const open = snapshotOf(entry)?.filter(({ id }) => routes.some((route) => route.id === id));
  return open?.every(({ id }, index) => routes[index]!.id === id) ? open.length : -1;
}

/**
 * Keeps the browser's history in step with the stack, one entry for every route, so that Back and Forward work and a
 * reload finds the pages again.
 *
 * The stack leads. After each change we look for the entry that tells the same stack (routes that are closed by now
 * don't count), go there, and add what is missing. So there is nothing to remember about moves under way, which the
 * browser makes in its own time, and a page that refuses to be closed gets its entry back by the same search.
 *
 * Chromium's Back button passes over entries that were added before the person first touched the page. That concerns
 * the parents laid below a page opened from a link: until that touch, Back leaves the app as it leaves any site that
 * was only glanced at.
 */
class PageHistory {
  private isFollowing = false;
  private ownTarget: string | undefined;

  constructor(private readonly navigator: PageNavigator) {}

  /** The pages to begin with: those that were open before a reload, or else the one of the address. */
  remains(): RouteRemains[] {
    const kept = snapshotOf(navigation.currentEntry!)?.filter(hasName) ?? [];
    return kept.length > 0 ? kept : [{ name: addressedName() }];
  }

  readonly follow = (): void => {
    if (this.isFollowing) return;
    this.isFollowing = true;
    // A dialog that closes and the page that it opens are one change.
    queueMicrotask(() => void this.agree());
  };

  private async agree(): Promise<void> {
    try {
      // A move can be cut short by another one; then we look again from wherever that one ended.
      for (let attempt = 0; attempt < 10; attempt++) {
        const { routes } = this.navigator;
        const current = navigation.currentEntry!;
        const best = bestEntry(routes);
        const isThere = best.entry.key === current.key;
        const isComplete = best.told === routes.length;
        // An entry left over from a closed route serves for the next one, unless a way forward would stay behind it.
        const isLeftOver = !isThere && matching(current, routes) === best.told && !navigation.canGoForward;
        if (isThere || (isLeftOver && !isComplete)) {
          write(routes, best.told, isLeftOver || best.told === 0);
          return;
        }
        this.ownTarget = best.entry.key;
        await navigation.traverseTo(best.entry.key).finished?.catch(() => undefined);
        this.ownTarget = undefined;
      }
    } finally {
      this.isFollowing = false;
    }
  }

  /** The person went back or forward. */
  readonly onEntryChange = (event: NavigationCurrentEntryChangeEvent): void => {
    const entry = navigation.currentEntry!;
    if (event.navigationType !== 'traverse' || entry.key === this.ownTarget) return;
    const snapshot = snapshotOf(entry);
    if (snapshot) {
      if (matching(entry, this.navigator.routes) === this.navigator.routes.length) this.reopenFrom(entry.index);
      else this.closeDownTo(snapshot);
    }
    this.follow();
  };

  /** Closes from the top what the snapshot doesn't tell, as far as the pages agree. */
  private closeDownTo(snapshot: Snapshot): void {
    const isTold = (route: StackRoute) => snapshot.some(({ id }) => id === route.id);
    while (!isTold(this.navigator.top) && this.navigator.maybePop());
  }

  /** Opens the next pages again. Dialogs and pages without a name can't come back: they are passed over. */
  private reopenFrom(index: number): void {
    const isOpen = (id: string) => this.navigator.routes.some((route) => route.id === id);
    for (const entry of navigation.entries().slice(index)) {
      const closed = (snapshotOf(entry) ?? []).filter(hasName).filter(({ id }) => !isOpen(id));
      if (closed.length === 0) continue;
      this.navigator.reopen(closed);
      return;
    }
  }
}

/** The lowest of the entries that tell the most of the stack. */
function bestEntry(routes: readonly StackRoute[]): { entry: NavigationHistoryEntry; told: number } {
  let best = { entry: navigation.currentEntry!, told: -1 };
  for (const entry of navigation.entries()) {
    const told = matching(entry, routes);
    if (told > best.told) best = { entry, told };
  }
  return { ...best, told: Math.max(best.told, 0) };
}

/** Brings the current entry up to date and adds those above it that are missing. */
function write(routes: readonly StackRoute[], told: number, replaceCurrent: boolean): void {
  const isComplete = told === routes.length;
  for (let count = isComplete ? told : told + 1; count <= routes.length; count++) {
    const stack = routes.slice(0, count);
    const address = encodeURI(stack.findLast((route) => route.name !== undefined)?.name ?? '/');
    if (!isComplete && !(replaceCurrent && count === told + 1)) history.pushState(null, '', address);
    else if (location.pathname !== address) history.replaceState(null, '', address);
    navigation.updateCurrentEntry({ state: { routes: stack.map(({ id, name }) => ({ id, name })) } });
  }
}

function addressedName(): string {
  try {
    return decodeURI(location.pathname);
  } catch {
    // A mistyped "%": what the name then stands for is for the app to say.
    return location.pathname;
  }
}

function hasName(route: { id: string; name?: string }): route is { id: string; name: string } {
  return route.name !== undefined;
}

/**
 * Ties the stack to the browser's history and address bar, and begins with the pages that these tell.
 * Returns what unties them.
 */
export function followBrowserHistory(navigator: PageNavigator): () => void {
  const pages = new PageHistory(navigator);
  navigator.restart(pages.remains());
  navigation.addEventListener('currententrychange', pages.onEntryChange);
  const stopListening = navigator.addListener(pages.follow);
  pages.follow();
  return () => {
    stopListening();
    navigation.removeEventListener('currententrychange', pages.onEntryChange);
  };
}
