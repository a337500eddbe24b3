import { Notifier } from '../toolkit/notifier.ts';

export interface Page<T> {
  items: T[];
  nextCursor: string | undefined;
}

/** For so long a list that was loaded ahead passes for new. */
const staysNew = 1000;

/**
 * Keeps a list current that the service gives page by page: every few seconds the whole range loaded so far is fetched
 * again. One refresh runs at a time; what falls into it is dropped, for the next tick is never far.
 */
export abstract class CursorPager<T extends { readonly id: string }> extends Notifier {
  /** False until the first refresh succeeds, then true for good. */
  loaded = false;
  /** What went wrong in the last refresh, ready to be shown. */
  error: string | undefined;
  /** Present while the service has a further page. */
  nextCursor: string | undefined;

  /** Milliseconds. */
  protected abstract readonly refreshEvery: number;
  protected items: readonly T[] = [];
  private pages = 1;
  private pollTimer: ReturnType<typeof setInterval> | undefined;
  private running: Promise<void> | undefined;
  private disposed = false;
  private preparedAt = -Infinity;

  protected abstract fetchPage(cursor: string | undefined): Promise<Page<T>>;
  protected abstract failureText(): string;

  /** The last word on a fetched list before it is shown. */
  protected arrange(items: T[]): readonly T[] {
    return items;
  }

  /** Asked before every refresh. */
  protected mayRefresh(): boolean {
    return true;
  }

  get refreshing(): boolean {
    return this.running !== undefined;
  }

  protected get started(): boolean {
    return this.pollTimer !== undefined;
  }

  /** Loads the list before anybody looks at it. */
  async prepare(): Promise<void> {
    await this.refresh();
    if (this.loaded) this.preparedAt = Date.now();
  }

  start(): void {
    if (this.disposed || this.started) return;
    if (Date.now() - this.preparedAt > staysNew) void this.refresh();
    this.pollTimer = setInterval(() => void this.refresh(), this.refreshEvery);
  }

  /** A refresh under way runs on to its end. */
  pause(): void {
    clearInterval(this.pollTimer);
    this.pollTimer = undefined;
  }

  dispose(): void {
    this.disposed = true;
    this.pause();
    this.clearListeners();
  }

  /** Never fails: a failure becomes `error`, and the list stays as it was. */
  async refresh({ more = false } = {}): Promise<void> {
    if (this.disposed || this.running || !this.mayRefresh() || (more && !this.nextCursor)) return;
    this.running = this.load(more);
    await this.running;
  }

  /** Adds the next page; a refresh under way goes first, so that a person's tap is never lost to the clock's. */
  async loadMore(): Promise<void> {
    await this.running;
    await this.refresh({ more: true });
  }

  private async load(more: boolean): Promise<void> {
    try {
      const fetched = await this.fetchRange(more ? this.nextCursor : undefined, more ? 1 : this.pages);
      if (this.disposed) return;
      this.items = this.arrange(mergeById(more ? [...this.items, ...fetched.items] : fetched.items));
      this.nextCursor = fetched.nextCursor;
      this.pages = fetched.pages + (more ? this.pages : 0);
      this.loaded = true;
      this.error = undefined;
    } catch {
      this.error = this.failureText();
    } finally {
      this.running = undefined;
      if (!this.disposed) this.refreshed();
    }
  }

  /** Runs at the end of every refresh, successful or not. */
  protected refreshed(): void {
    this.notify();
  }

  private async fetchRange(cursor: string | undefined, budget: number) {
    const items: T[] = [];
    let pages = 0;
    let nextCursor = cursor;
    do {
      const page = await this.fetchPage(nextCursor);
      items.push(...page.items);
      nextCursor = page.nextCursor;
      pages++;
    } while (pages < budget && nextCursor !== undefined && !this.disposed);
    return { items, nextCursor, pages };
  }
}

/**
 * What moved while the pages were fetched one after another is in two of them: its first place counts, and its last
 * record.
 */
function mergeById<T extends { readonly id: string }>(items: T[]): T[] {
  return [...new Map(items.map((item) => [item.id, item])).values()];
}

/** The cursor of an answer; one of another type would only lead to a page that doesn't exist. */
export function readCursor(answer: Record<string, unknown>): string | undefined {
  const cursor = answer.nextCursor ?? undefined;
  if (cursor !== undefined && typeof cursor !== 'string') throw new TypeError('nextCursor is not a text');
  return cursor;
}

/** The query of one page, its cursor form-encoded. */
export function pageQuery(cursor: string | undefined): string {
  return `?${new URLSearchParams({ limit: '50', ...(cursor === undefined ? {} : { cursor }) })}`;
}
