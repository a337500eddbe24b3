import type { OrvikApi } from '../data/api.ts';
import { CursorPager, type Page, pageQuery, readCursor } from '../data/cursor_pager.ts';
import { readInstant } from '../data/instant.ts';
import { tr } from '../i18n/locale.ts';
import { callAt } from '../toolkit/call_at.ts';
import { LiveCatalogEntry } from './live_catalog_entry.ts';
import { orderLiveCatalog } from './order_of_lives.ts';

/** Keeps a list of running lives up to date: all lives, or those of the people whom the user follows. */
export class LiveDiscoveryController extends CursorPager<LiveCatalogEntry> {
  protected readonly pollInterval = 5_000;
  private stopAwaitingHighlightEnd = () => {};

  constructor(
    private readonly api: OrvikApi,
    readonly following: boolean,
  ) {
    super();
  }

  get lives(): readonly LiveCatalogEntry[] {
    return this.items;
  }

  override pause(): void {
    super.pause();
    this.stopAwaitingHighlightEnd();
  }

  protected async fetchPage(cursor: string | undefined): Promise<Page<LiveCatalogEntry>> {
    const path = this.following ? '/lives/following' : '/lives';
    const response = await this.api.request('GET', path + pageQuery(cursor), { auth: this.following });
    if (!Array.isArray(response.lives)) throw new TypeError('lives is not a list');
    const serverTime = readInstant(response.serverTime);
    return {
      items: response.lives.map((live) => LiveCatalogEntry.fromLive(live, serverTime)),
      nextCursor: readCursor(response),
    };
  }

  protected failureText(): string {
    return tr('Não foi possível atualizar as lives. Tentando reconectar…');
  }

  /** Keeps the entry of a live that hasn't changed, so that its card doesn't render again. */
  protected override arrange(entries: LiveCatalogEntry[]): readonly LiveCatalogEntry[] {
    const known = new Map(this.items.map((entry) => [entry.id, entry]));
    return orderLiveCatalog(
      entries.map((entry) => {
        const before = known.get(entry.id);
        return before?.looksLike(entry) ? before : entry;
      }),
    );
  }

  protected override refreshed(): void {
    this.scheduleHighlightEnd();
    super.refreshed();
  }

  /** Sorts the list again when a highlight ends, instead of at the next refresh. */
  private scheduleHighlightEnd(): void {
    this.stopAwaitingHighlightEnd();
    if (!this.started) return;
    const now = Date.now();
    const next = Math.min(
      ...this.items.map((entry) => entry.highlight?.localExpiry ?? Infinity).filter((expiry) => expiry > now),
    );
    this.stopAwaitingHighlightEnd = callAt(next + 10, () => {
      this.items = orderLiveCatalog(this.items);
      this.notify();
      this.scheduleHighlightEnd();
      void this.refresh();
    });
  }
}
