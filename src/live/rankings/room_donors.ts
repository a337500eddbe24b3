/*
 * Loads the givers of one live in pages of 30. Page 1 replaces the shown rows; a later page goes
 * to `withRows` together with the earlier ones.
 */
import type { OrvikApi } from '../../data/api.ts';
import { jsonList } from '../../data/json.ts';
import type { LiveSupporter } from '../room/live_supporter.ts';
import { RankedPeople, withRows } from './ranked_people.ts';

/** Everybody who has sent gifts in one live, page by page. */
export class RoomDonors extends RankedPeople {
  private page = 0;

  /** `known` is shown until the first page has loaded. */
  constructor(
    api: OrvikApi,
    private readonly liveId: string,
    known: readonly LiveSupporter[],
  ) {
    super(api);
    this.people = known;
  }

  refresh(): Promise<void> {
    return this.loadPage(1);
  }

  async loadMore(): Promise<void> {
    if (!this.loading) await this.loadPage(this.page + 1);
  }

  private loadPage(page: number): Promise<void> {
    const address = `/lives/${encodeURIComponent(this.liveId)}/supporters?page=${page}&limit=30`;
    return this.load(address, ({ supporters, hasMore }) => {
      this.people = withRows(page === 1 ? [] : this.people, supporters, 'person');
      // An empty page ends the list even if the response promises more.
      this.hasMore = hasMore === true && jsonList(supporters).length > 0;
      // Set with the rows, not before the request, so after a failure `loadMore()` asks for the
      // same page again.
      this.page = page;
    });
  }
}
