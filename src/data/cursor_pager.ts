import { Notifier } from '../toolkit/notifier.ts';
import { mergeById } from './merge_by_id.ts';

export interface Page<T> {
  items: T[];
  nextCursor: string | undefined;
}

/** For this many milliseconds, a preloaded list isn't refreshed when its page opens. */
const preloadFreshness = 1000;

/**
 * Pagination: polls a list that the back-end returns in pages, and reloads all pages that are loaded so far. Only one
 * refresh runs at a time. Requests for another one are dropped meanwhile, because the next poll follows soon.
 */
export abstract class CursorPager<T extends { readonly id: string }> extends Notifier {
  /** True after the first successful refresh. */
  loaded = false;
  /** The error of the last refresh, to be shown to the user. */
  error: string | undefined;
  /** Undefined when there is no further page. */
  nextCursor: string | undefined;
  /** How many pages a refresh loads. `loadMore` adds one. */
  pages = 1;

  /** The polling interval in milliseconds. */
  protected abstract readonly pollInterval: number;
  protected items: readonly T[] = [];
  private pollTimer: ReturnType<typeof setInterval> | undefined;
  private running: Promise<void> | undefined;
  private disposed = false;
  private preparedAt = -Infinity;

  protected abstract fetchPage(cursor: string | undefined): Promise<Page<T>>;
  protected abstract failureText(): string;

  /** Lets a subclass sort or filter a loaded list before it is shown. */
  protected arrange(items: T[]): readonly T[] {
    return items;
  }

  /** Lets a subclass skip refreshes. */
  protected mayRefresh(): boolean {
    return true;
  }

  get refreshing(): boolean {
    return this.running !== undefined;
  }

  protected get started(): boolean {
    return this.pollTimer !== undefined;
  }

  /** Preloads the list before its page opens. */
  async prepare(): Promise<void> {
    await this.refresh();
    if (this.loaded) this.preparedAt = Date.now();
  }

  start(): void {
    if (this.disposed || this.started) return;
    if (Date.now() - this.preparedAt > preloadFreshness) void this.refresh();
    this.pollTimer = setInterval(() => void this.refresh(), this.pollInterval);
  }

  /** Stops polling. A running refresh still completes. */
  pause(): void {
    clearInterval(this.pollTimer);
    this.pollTimer = undefined;
  }

  dispose(): void {
    this.disposed = true;
    this.pause();
    this.clearListeners();
  }

  /** Never rejects. On an error, sets `error` and keeps the list. */
  async refresh({ more = false } = {}): Promise<void> {
    if (this.disposed || this.running || !this.mayRefresh() || (more && !this.nextCursor)) return;
    this.running = this.load(more);
    await this.running;
  }

  /** Loads the next page. Waits for a running refresh first, so that the user's request isn't dropped. */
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

  /** Called after every refresh, successful or not. */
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

/** Reads the cursor of a response. Throws for other types, which would request a page that doesn't exist. */
export function readCursor(response: Record<string, unknown>): string | undefined {
  const cursor = response.nextCursor ?? undefined;
  if (cursor !== undefined && typeof cursor !== 'string') throw new TypeError('nextCursor is not a text');
  return cursor;
}

/** The query string of one page. */
export function pageQuery(cursor: string | undefined): string {
  return `?${new URLSearchParams({ limit: '50', ...(cursor === undefined ? {} : { cursor }) })}`;
}
