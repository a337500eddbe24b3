import { ApiFailure } from '../../data/api_failure.ts';
import { type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { RankingPeriod } from '../rankings/live_ranking.ts';
import type { LiveController, StillCurrent } from './live_controller.ts';
import { LiveSupporter } from './live_supporter.ts';

const shownSupporters = 3;
const freshFor = 10_000;

/** What is shown beside the host: the top supporters, the follow button and the available rankings. */
export class SupportersAndFollowing {
  supporters: readonly LiveSupporter[] = [];
  following = false;
  followBusy = false;
  /** The periods for which the back-end offers a ranking. */
  rankingPeriods: readonly RankingPeriod[] = [];

  private readonly requests = new StaleGuard();
  private loading: StillCurrent | undefined;
  private loadedAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly controller: LiveController) {}

  /** Called after every poll. Throttled to one request in ten seconds, unless `force` is set. */
  async refresh({ force = false } = {}): Promise<void> {
    const { room } = this.controller;
    // `loading` returns false for a request of an earlier join, which must not block this one.
    if (!this.controller.isOpen || !room || this.loading?.() || this.followBusy) return;
    if (!force && Date.now() - this.loadedAt < freshFor) return;
    this.loadedAt = Date.now();
    const isSameJoin = this.controller.currentJoin();
    const isLatest = this.requests.begin();
    const isCurrent = () => isSameJoin() && isLatest() && this.controller.room?.id === room.id;
    this.loading = isSameJoin;
    try {
      const response = await this.controller.api.request('GET', `/lives/${encodeURIComponent(room.id)}/social`);
      if (isCurrent()) this.apply(response);
    } catch (error) {
      const refused = error instanceof ApiFailure && [401, 403, 404].includes(error.status);
      if (refused && isCurrent()) this.apply({});
    } finally {
      if (this.loading === isSameJoin) this.loading = undefined;
    }
  }

  async toggleFollow(): Promise<void> {
    const { room } = this.controller;
    if (!this.controller.isOpen || this.followBusy || !room || room.host.id === this.controller.userId) return;
    const isCurrent = this.controller.currentJoin();
    // The response to an earlier `refresh()` would be stale and undo the tap on the screen.
    this.requests.end();
    this.followBusy = true;
    this.controller.notify();
    try {
      const response = await this.controller.api.request('POST', `/lives/${encodeURIComponent(room.id)}/follow`, {
        body: { following: !this.following },
      });
      if (!isCurrent() || this.controller.room?.id !== room.id) return;
      this.apply(response);
      this.loadedAt = Date.now();
    } finally {
      this.followBusy = false;
      this.controller.notify();
    }
  }

  private apply(social: JsonMap): void {
    const { hourlyEnabled, sevenDaysEnabled } = jsonMap(social.rankingAvailability);
    this.supporters = jsonList(social.supporters)
      .map((entry) => new LiveSupporter(jsonMap(entry)))
      .filter(({ person, rank, diamonds }) => person.id !== '' || (rank >= 1 && diamonds > 0n))
      .slice(0, shownSupporters);
    this.following = social.hostFollowing === true;
    this.rankingPeriods = [
      ...(hourlyEnabled === true ? ['hourly' as const] : []),
      ...(sevenDaysEnabled === true ? ['seven_days' as const] : []),
    ];
    this.controller.notify();
  }
}
