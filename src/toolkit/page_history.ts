import type { PageNavigator, RouteRemains } from './page_stack.ts';
import type { StackRoute } from './stack_route.ts';

/** A route and the number of its entry in the browser's history. The app's entries are counted from the lowest up. */
interface Entry {
  number: number;
  id: string;
  name?: string;
}

/** What every entry remembers for the time after a reload: the stack as it was, from the lowest route up. */
interface Snapshot {
  number: number;
  stack: readonly Entry[];
}

/** No browser keeps more entries. Of a higher stack, each remembers the lowest route and so many of the topmost. */
const longestHistory = 100;

/** The browser moves within moments. An entry that it can't get to by then is gone, and the current one serves. */
const longestMove = 5_000;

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
 *
 * `history` shows only the current entry, so the others are remembered here. (The Navigation API would show them all,
 * but Safari has it only since 26.2.)
 */
class PageHistory {
  isTied = true;
  private isFollowing = false;
  private ownTarget: number | undefined;
  /** The number of the current entry. */
  private current = 0;
  /** Those of the stack and, above the current one, those that Forward opens again. */
  private entries: readonly Entry[] = [];

  constructor(private readonly navigator: PageNavigator) {
    const kept = history.state as Snapshot | null;
    if (!kept) return;
    this.current = kept.number;
    this.entries = kept.stack;
  }

  /** The pages to begin with: those that were open before a reload, or else the one of the address. */
  remains(): RouteRemains[] {
    const kept = this.entries.filter(hasName);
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
      let isGone = false;
      // A move can be cut short by another one; then we look again from wherever that one ended.
      for (let attempt = 0; attempt < 10 && this.isTied; attempt++) {
        const { routes } = this.navigator;
        const told = this.numbersOf(routes);
        // Of too many entries, the browser drops the lowest. Then the lowest that is left serves for their pages.
        const best = Math.max(told.at(-1) ?? 0, this.highest + 1 - history.length);
        const isThere = best === this.current || isGone;
        // An entry left over from a closed route serves for the next one, unless a way forward would stay behind it.
        const isLeftOver = !isThere && this.current === this.highest;
        if (isThere || (isLeftOver && told.length < routes.length)) {
          this.write(routes, told, isLeftOver || told.length === 0);
          return;
        }
        isGone = !(await this.moveTo(best));
      }
    } finally {
      this.isFollowing = false;
    }
  }

  /** Tells whether the browser has moved at all. */
  private async moveTo(number: number): Promise<boolean> {
    this.ownTarget = number;
    const hasMoved = await new Promise<boolean>((resolve) => {
      const timer = setTimeout(resolve, longestMove, false);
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

  /** The browser has gone to another entry. */
  readonly onMove = ({ state }: PopStateEvent): void => {
    const snapshot = state as Snapshot | null;
    if (snapshot) {
      const { current, highest } = this;
      this.current = snapshot.number;
      if (this.current === this.ownTarget) return;
      // After a reload, those above are known only once one gets there.
      this.entries = [...this.entries, ...snapshot.stack.filter(({ number }) => number > highest)];
      if (this.current > current) this.reopen();
      else this.closeDown();
    }
    this.follow();
  };

  /** Closes from the top what the current entry doesn't tell, as far as the pages agree. */
  private closeDown(): void {
    const told = new Set(this.entries.filter(({ number }) => number <= this.current).map(({ id }) => id));
    while (!told.has(this.navigator.top.id) && this.navigator.maybePop());
  }

  /**
   * Opens the pages again that the current entry tells, or else the next one above. Dialogs and pages without a name
   * can't come back: they are passed over.
   */
  private reopen(): void {
    const open = idsOf(this.navigator.routes);
    const closed = this.entries.filter(hasName).filter(({ id }) => !open.has(id));
    const told = closed.filter(({ number }) => number <= this.current);
    this.navigator.reopen(told.length > 0 ? told : closed.slice(0, 1));
  }

  private get highest(): number {
    return Math.max(this.current, this.entries.at(-1)?.number ?? 0);
  }

  /** The numbers of the entries that the routes have, from the lowest up, as far as they have any. */
  private numbersOf(routes: readonly StackRoute[]): number[] {
    const open = idsOf(routes);
    const numbers: number[] = [];
    for (const { number, id } of this.entries) {
      if (id === routes[numbers.length]?.id) numbers.push(number);
      // From here on they tell another story.
      else if (open.has(id)) break;
    }
    return numbers;
  }

  /** Brings the current entry up to date and adds those above it that are missing. */
  private write(routes: readonly StackRoute[], told: readonly number[], replaceCurrent: boolean): void {
    const numbers = [...told];
    const isComplete = told.length === routes.length;
    for (let count = isComplete ? told.length : told.length + 1; count <= routes.length; count++) {
      const isNew = !isComplete && !(replaceCurrent && count === told.length + 1);
      const number = isNew ? this.current + 1 : this.current;
      numbers[count - 1] = number;
      const stack = routes.slice(0, count).map(({ id, name }, index) => ({ number: numbers[index]!, id, name }));
      const snapshot: Snapshot = { number, stack: [stack[0]!, ...stack.slice(1).slice(-longestHistory)] };
      const address = encodeURI(stack.findLast(hasName)?.name ?? '/');
      if (isNew) history.pushState(snapshot, '', address);
      else if (location.pathname !== address) history.replaceState(snapshot, '', address);
      // Safari refuses more than a hundred changes in half a minute.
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
    // A mistyped "%": what the name then stands for is for the app to say.
    return location.pathname;
  }
}

function hasName(entry: Entry): entry is Entry & { name: string } {
  return entry.name !== undefined;
}

/**
 * Ties the stack to the browser's history and address bar, and begins with the pages that these tell.
 * Returns what unties them.
 */
export function followBrowserHistory(navigator: PageNavigator): () => void {
  const pages = new PageHistory(navigator);
  navigator.restart(pages.remains());
  addEventListener('popstate', pages.onMove);
  const stopListening = navigator.addListener(pages.follow);
  pages.follow();
  return () => {
    pages.isTied = false;
    stopListening();
    removeEventListener('popstate', pages.onMove);
  };
}
