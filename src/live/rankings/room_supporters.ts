/*
 * Loads the givers of one live in pages of 30. `refresh()` and `loadMore()` choose the page in
 * `nextPage`, and `read()` fetches it and returns rows and page count as one value.
 */
import type { OrvikApi } from '../../data/api.ts';
import { jsonList } from '../../data/json.ts';
import type { LiveSupporter } from '../room/live_supporter.ts';
import { type RankedList, RankedPeople, withRows } from './ranked_people.ts';

interface SupporterPages extends RankedList {
  /** How many pages are loaded. */
  readonly pages: number;
}

/** Everybody who has sent gifts in one live, page by page. */
export class RoomSupporters extends RankedPeople<SupporterPages> {
  private nextPage = 1;

  /** `known` is shown until the first page has loaded. */
  constructor(
    api: OrvikApi,
    private readonly liveId: string,
    known: readonly LiveSupporter[],
  ) {
    super(api);
    this.value = { people: known, pages: 0 };
  }

  refresh(): Promise<void> {
    this.nextPage = 1;
    return this.load();
  }

  async loadMore(): Promise<void> {
    if (this.loading) return;
    // Counted from the loaded pages, not from the last attempt: if page 3 fails after two pages,
    // this gives 3 again.
    this.nextPage = (this.value?.pages ?? 0) + 1;
    await this.load();
  }

  protected async read(): Promise<SupporterPages> {
    // Copied before the request, because `refresh()` can set `nextPage` back to 1 meanwhile.
    const page = this.nextPage;
    const address = `/lives/${encodeURIComponent(this.liveId)}/supporters?page=${page}&limit=30`;
    const { supporters, hasMore } = await this.api.request('GET', address);
    return {
      people: withRows(page === 1 ? [] : this.people, supporters, 'person'),
      hasMore: hasMore === true && jsonList(supporters).length > 0,
      pages: page,
    };
  }
}
