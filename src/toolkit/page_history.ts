import type { PageNavigator, StoredRoute } from './page_stack.ts';
import type { StackRoute } from './stack_route.ts';

/** A route and the number of its entry in the browser's history. The lowest entry of the app has the lowest number. */
interface Entry {
  number: number;
  id: string;
  name?: string;
}

/** Stored in each history entry, to restore the stack after a reload. The lowest route comes first. */
interface Snapshot {
  number: number;
  stack: readonly Entry[];
}

/** How many routes an entry stores above the lowest one. Of a higher stack, these are the topmost ones. */
const maxStoredRoutes = 100;

/**
 * Milliseconds. A move that takes longer has failed, because the browser no longer has the entry. The current entry is
 * used instead.
 */
const moveTimeout = 5_000;

/**
 * Synchronises the browser's history with the page stack, one entry for each route, so that Back, Forward and reload
 * work.
 *
 * The stack leads. After each change, `syncHistory` looks for the history entry that matches the stack (closed routes
 * don't count), moves there, and adds the entries that are missing. So it needs no record of moves in progress, which
 * the browser makes asynchronously. A page that refuses to close gets its entry back in the same way.
 *
 * Chromium's Back button skips entries that were added before the user first touched the page. This affects the parents
 * below a page that was opened from a link: before the first touch, Back leaves the app.
 *
 * `history` shows only the current entry, so the others are stored here. (The Navigation API shows all, but Safari
 * supports it only since 26.2.)
 */
class PageHistory {
  isConnected = true;
  private isSyncing = false;
  private ownTarget: number | undefined;
  /** The number of the current history entry. */
  private current = 0;
  /** The entries of the stack, and above the current one those that Forward opens again. */
  private entries: readonly Entry[] = [];

  constructor(private readonly navigator: PageNavigator) {
    const kept = history.state as Snapshot | null;
    if (!kept) return;
    this.current = kept.number;
    this.entries = kept.stack;
  }

  /** The initial pages: those from before a reload, or else the page of the address. */
  initialPages(): StoredRoute[] {
    const kept = this.entries.filter(hasName);
    return kept.length > 0 ? kept : [{ name: addressedName() }];
  }

  readonly scheduleSync = (): void => {
    if (this.isSyncing) return;
    this.isSyncing = true;
    // Waits until all synchronous changes are done, for example a dialog that closes and opens a page.
    queueMicrotask(() => void this.syncHistory());
  };

  private async syncHistory(): Promise<void> {
    try {
      let isGone = false;
      // Another move can interrupt this one. Then the search starts again from the new entry.
      for (let attempt = 0; attempt < 10 && this.isConnected; attempt++) {
        const { routes } = this.navigator;
        const recorded = this.numbersOf(routes);
        // The browser drops the lowest entries of a long history. The lowest remaining one then stands for their pages.
        const best = Math.max(recorded.at(-1) ?? 0, this.highest + 1 - history.length);
        const isThere = best === this.current || isGone;
        // Reuses the topmost entry when its route is closed. An entry with others above it isn't reused, because
        // Forward still leads to them.
        const isLeftOver = !isThere && this.current === this.highest;
        const isReplaced = recorded.length === 0;
        if (isThere || (isLeftOver && !isReplaced && recorded.length < routes.length)) {
          this.write(routes, recorded, isLeftOver || isReplaced);
          return;
        }
        // After `restart`, the new pages start at the lowest entry, so that one Back on the first page leaves the app.
        // Without their names, Forward skips the old pages.
        if (isReplaced) this.entries = this.entries.map(({ number, id }) => ({ number, id }));
        isGone = !(await this.moveTo(best));
      }
    } finally {
      this.isSyncing = false;
    }
  }

  /** Resolves with false when the browser didn't move. */
  private async moveTo(number: number): Promise<boolean> {
    this.ownTarget = number;
    const hasMoved = await new Promise<boolean>((resolve) => {
      const timer = setTimeout(resolve, moveTimeout, false);
      const arrive = () => {
        clearTimeout(timer);
        resolve(true);
      };
      addEventListener('popstate', arrive, { once: true });
      history.go(number - this.current);
    });
    this.ownTarget = undefined;
    return hasMoved;
  }

  /** Handles `popstate`. */
  readonly onMove = ({ state }: PopStateEvent): void => {
    const snapshot = state as Snapshot | null;
    if (snapshot) {
      const { current, highest } = this;
      this.current = snapshot.number;
      if (this.current === this.ownTarget) return;
      // After a reload, higher entries are unknown until Forward reaches them.
      this.entries = [...this.entries, ...snapshot.stack.filter(({ number }) => number > highest)];
      if (this.current > current) this.reopen();
      else this.closeDown();
    }
    this.scheduleSync();
  };

  /** Closes routes from the top until the stack matches the current entry, or a route refuses. */
  private closeDown(): void {
    const recorded = new Set(this.entries.filter(({ number }) => number <= this.current).map(({ id }) => id));
    while (!recorded.has(this.navigator.top.id) && this.navigator.maybePop());
  }

  /**
   * Opens the pages of the current entry again, or else the next page above it. Skips routes without a name, which
   * can't be rebuilt.
   */
  private reopen(): void {
    const open = idsOf(this.navigator.routes);
    const closed = this.entries.filter(hasName).filter(({ id }) => !open.has(id));
    const recorded = closed.filter(({ number }) => number <= this.current);
    this.navigator.reopen(recorded.length > 0 ? recorded : closed.slice(0, 1));
  }

  private get highest(): number {
    return Math.max(this.current, this.entries.at(-1)?.number ?? 0);
  }

  /** The entry numbers of the routes, lowest first, up to the first route without an entry. */
  private numbersOf(routes: readonly StackRoute[]): number[] {
    const open = idsOf(routes);
    const numbers: number[] = [];
    for (const { number, id } of this.entries) {
      if (id === routes[numbers.length]?.id) numbers.push(number);
      // From here on, the entries belong to another order of routes.
      else if (open.has(id)) break;
    }
    return numbers;
  }

  /** Updates the current entry and adds the missing ones above it. */
  private write(routes: readonly StackRoute[], recorded: readonly number[], replaceCurrent: boolean): void {
    const numbers = [...recorded];
    const isComplete = recorded.length === routes.length;
    for (let count = isComplete ? recorded.length : recorded.length + 1; count <= routes.length; count++) {
      const isNew = !isComplete && !(replaceCurrent && count === recorded.length + 1);
      const number = isNew ? this.current + 1 : this.current;
      numbers[count - 1] = number;
      const stack = routes.slice(0, count).map(({ id, name }, index) => ({ number: numbers[index]!, id, name }));
      const snapshot: Snapshot = { number, stack: [stack[0]!, ...stack.slice(1).slice(-maxStoredRoutes)] };
      const address = encodeURI(stack.findLast(hasName)?.name ?? '/');
      if (isNew) history.pushState(snapshot, '', address);
      else if (location.pathname !== address) history.replaceState(snapshot, '', address);
      // Writes only changes, because Safari throws after a hundred calls in half a minute.
      else if (JSON.stringify(history.state) !== JSON.stringify(snapshot)) history.replaceState(snapshot, '');
      this.current = number;
      this.entries = isNew ? stack : [...stack, ...this.entries.filter((entry) => entry.number > number)];
      dispatchEvent(new Event('addresschange'));
    }
  }
}

function idsOf(routes: readonly StackRoute[]): Set<string> {
  return new Set(routes.map(({ id }) => id));
}

function addressedName(): string {
  try {
    return decodeURI(location.pathname);
  } catch {
    // A malformed "%" in the address. The app decides what to show for the name.
    return location.pathname;
  }
}

function hasName(entry: Entry): entry is Entry & { name: string } {
  return entry.name !== undefined;
}

/**
 * Connects the page stack with the browser's history and address bar, and opens the initial pages. Returns a function
 * that disconnects them.
 */
export function followBrowserHistory(navigator: PageNavigator): () => void {
  const pages = new PageHistory(navigator);
  navigator.restart(pages.initialPages());
  addEventListener('popstate', pages.onMove);
  const unsubscribe = navigator.subscribe(pages.scheduleSync);
  pages.scheduleSync();
  return () => {
    pages.isConnected = false;
    unsubscribe();
    removeEventListener('popstate', pages.onMove);
  };
}
