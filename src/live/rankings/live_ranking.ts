import { connectionFailure } from '../../data/api_failure.ts';
import { readInstant } from '../../data/instant.ts';
import { type JsonMap, jsonAmount, jsonInt, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { ServerClock } from '../../data/server_clock.ts';
import { type RankedList, RankedPeople, withRows } from './ranked_people.ts';

export type RankingPeriod = 'hourly' | 'seven_days';

/** When a period ends and what it pays. */
export interface PeriodTerms {
  readonly endAt: number | undefined;
  readonly timezone: string;
  /** The period is shorter than usual, and there are no rewards. */
  readonly isPartial: boolean;
  /** Set only for periods with rewards. */
  readonly nextSettlementAt: number | undefined;
  readonly rewards: ReadonlyArray<{ rank: number; diamonds: bigint }>;
  /** How many diamonds a host must have received to get a reward. */
  readonly minimum: bigint;
}

function readTerms(response: JsonMap): PeriodTerms {
  const paid = response.rewardsEnabled === true;
  return {
    endAt: readInstant(response.endAt),
    timezone: jsonText(response.timezone) ?? 'UTC',
    isPartial: response.partialPeriod === true,
    nextSettlementAt: paid ? readInstant(response.nextSettlementAt) : undefined,
    rewards: (paid ? jsonList(response.rewards) : [])
      .map(jsonMap)
      .map(({ rank, diamonds }) => ({ rank: jsonInt(rank), diamonds: jsonAmount(diamonds) }))
      .filter(({ diamonds }) => diamonds > 0n),
    minimum: jsonAmount(response.minimumDiamonds),
  };
}

interface PeriodRanking extends RankedList {
  readonly terms: PeriodTerms;
  readonly serverTime: unknown;
}

const pollInterval = 30_000;
/** After a period has ended, because the back-end may need a moment to close it. */
const pollIntervalAfterEnd = 5_000;
const maxPeriodSeconds = 7 * 24 * 60 * 60;

/** The ranking of all hosts by diamonds received in this hour or week. It counts down and polls while it is visible. */
export class LiveRanking extends RankedPeople<PeriodRanking> {
  period: RankingPeriod = 'hourly';
  /** The periods that can be chosen. */
  periods: readonly RankingPeriod[] = [];
  private readonly known = new Map<RankingPeriod, PeriodRanking>();
  private readonly clock = new ServerClock();
  private loadedAt = Number.NEGATIVE_INFINITY;

  get terms(): PeriodTerms | undefined {
    return this.value?.terms;
  }

  /** Whole seconds until the period ends. */
  get secondsLeft(): number {
    const { endAt } = this.terms ?? {};
    if (endAt === undefined) return 0;
    const seconds = Math.ceil((endAt - (this.clock.now ?? Date.now())) / 1000);
    return Math.min(Math.max(seconds, 0), maxPeriodSeconds);
  }

  override get isOffered(): boolean {
    return this.periods.length > 0;
  }

  /** Called when the sheet opens. Shows the first offered period. */
  open(periods: readonly RankingPeriod[]): void {
    this.periods = periods;
    if (periods[0]) {
      this.show(periods[0]);
      return;
    }
    this.forget();
    this.failure = connectionFailure('Os destaques das lives estão temporariamente indisponíveis.');
    this.notify();
  }

  select(period: RankingPeriod): void {
    if (period !== this.period && this.periods.includes(period)) this.show(period);
  }

  async refresh(): Promise<void> {
    if (!this.periods.includes(this.period)) return;
    this.loadedAt = Date.now();
    await this.load();
  }

  override accept(ranking: PeriodRanking): void {
    this.clock.sync(ranking.serverTime);
    this.known.set(this.period, ranking);
    super.accept(ranking);
    if (this.endIfOver()) this.notify();
  }

  /** Called once a second while the list is visible. */
  tick(): void {
    const interval = this.endIfOver() ? pollIntervalAfterEnd : pollInterval;
    if (!this.loading && Date.now() - this.loadedAt >= interval) void this.refresh();
    this.notify();
  }

  protected async read(): Promise<PeriodRanking> {
    const response = await this.api.request('GET', `/live-rankings?period=${this.period}`);
    const { entries, serverTime } = response;
    return { people: withRows([], entries, 'user'), terms: readTerms(response), serverTime };
  }

  protected override forget(): void {
    super.forget();
    this.known.delete(this.period);
  }

  private show(period: RankingPeriod): void {
    this.period = period;
    this.value = this.known.get(period);
    this.endIfOver();
    void this.refresh();
  }

  /** Clears the list when its period is over, because the next one starts at zero. */
  private endIfOver(): boolean {
    const isOver = this.terms?.endAt !== undefined && this.secondsLeft === 0;
    if (isOver && this.value) this.value = { ...this.value, people: [] };
    return isOver;
  }
}
