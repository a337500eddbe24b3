import type { OrvikApi } from '../data/api.ts';
import { type ApiFailure, connectionFailure } from '../data/api_failure.ts';
import { readDate } from '../data/instant.ts';
import { isJsonMap, type JsonMap, jsonList, jsonMap, jsonText } from '../data/json.ts';
import { ServerState } from '../data/server_state.ts';
import { shortDate, timeOfDay } from '../i18n/format.ts';
import { tr } from '../i18n/locale.ts';
import { RankingEntry, type ScoreUnit } from './ranking_entry.ts';

export type RankingKind = 'supporters' | 'streamers' | 'wealth';
export type RankingPeriod = 'daily' | 'weekly' | 'monthly';
export interface RankingChoice {
  kind: RankingKind;
  period: RankingPeriod;
}

/** The texts in ranking_rules_dialog.tsx and above the list contain this number too. */
const shownPlaces = 30;
/** With these statuses the ranking is closed to the user or doesn't exist, so its old content is removed. */
const closed = new Set([401, 403, 404]);

/** One response of the back-end. */
class RankingTable {
  readonly entries: readonly RankingEntry[];
  /** The user's own place. Undefined without a score. */
  readonly own: RankingEntry | undefined;

  constructor(
    private readonly response: JsonMap,
    kind: RankingKind,
  ) {
    const unit = unitOf(response, kind);
    this.entries = jsonList(response.entries)
      .map((entry) => new RankingEntry(jsonMap(entry), unit))
      .filter(({ rank }) => rank >= 1 && rank <= shownPlaces)
      .slice(0, shownPlaces);
    const own = isJsonMap(response.me) ? new RankingEntry(response.me, unit) : undefined;
    this.own = own && own.rank > 0 ? own : undefined;
  }

  /** When the period ends, in the current language. */
  get closingLabel(): string {
    const end = readDate(this.response.endAt);
    return end
      ? tr('Próximo fechamento: {0} (horário local).', [`${shortDate(end)} ${timeOfDay(end)}`])
      : tr('Fuso do ranking: {0}.', [jsonText(this.response.timezone) ?? 'UTC']);
  }
}

function unitOf({ scoreUnit }: JsonMap, kind: RankingKind): ScoreUnit {
  const unit = scoreUnit ?? (kind === 'streamers' ? 'orvikcoins' : 'diamonds');
  return unit === 'orvikcoins' ? 'orvikcoins' : 'diamonds';
}

/** The ranking of one kind and period. */
export class Rankings extends ServerState<RankingTable> {
  constructor(
    api: OrvikApi,
    public kind: RankingKind,
    public period: RankingPeriod,
  ) {
    super(api, connectionFailure('Não foi possível atualizar o ranking.'));
  }

  select(choice: Partial<RankingChoice>): void {
    const { kind = this.kind, period = this.period } = choice;
    if (kind === this.kind && period === this.period) return;
    this.kind = kind;
    this.period = period;
    this.value = undefined;
    void this.load();
  }

  protected async read(): Promise<RankingTable> {
    const { kind, period } = this;
    return new RankingTable(await this.api.request('GET', `/rankings?kind=${kind}&period=${period}`), kind);
  }

  protected override fail(failure: ApiFailure): void {
    if (closed.has(failure.status)) this.value = undefined;
    super.fail(failure);
  }
}
