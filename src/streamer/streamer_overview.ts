import type { OrvikApi } from '../data/api.ts';
import { connectionFailure } from '../data/api_failure.ts';
import { readDate } from '../data/instant.ts';
import { isJsonMap, type JsonMap, jsonInt, jsonList, jsonMap, jsonText } from '../data/json.ts';
import { ServerState } from '../data/server_state.ts';
import { tr } from '../i18n/locale.ts';

export type OverviewDays = 7 | 30;

/** Totals of a period. Amounts are decimal text, times are in seconds. */
export interface Overview {
  readonly sessions: string;
  readonly time: number;
  readonly diamonds: string;
  readonly coins: string;
  readonly supporters: string;
  readonly newViewers: string;
  readonly peakViewers: string;
  readonly lives: ReadonlyArray<{
    readonly title: string;
    readonly isLive: boolean;
    readonly startedAt: Date | undefined;
    readonly time: number;
    readonly diamonds: string;
  }>;
}

/** The statistics of the signed-in streamer. */
export class StreamerOverview extends ServerState<Overview> {
  constructor(
    api: OrvikApi,
    public days: OverviewDays,
  ) {
    super(api, connectionFailure('Não foi possível carregar seu desempenho. Tente novamente.'));
  }

  /** Clears the figures, because they belong to the old period. */
  choose(days: OverviewDays): void {
    if (days !== this.days) this.value = undefined;
    this.days = days;
    void this.load();
  }

  protected async read(): Promise<Overview> {
    return readOverview(await this.api.request('GET', `/streamer/overview?days=${this.days}`));
  }

  /** Every error has the same text. */
  protected override fail(): void {
    super.fail(this.unknownFailure);
  }
}

function readOverview(response: JsonMap): Overview {
  const totals = jsonMap(response.totals);
  return {
    sessions: digits(totals.sessions),
    time: jsonInt(totals.sessionSeconds),
    diamonds: digits(totals.diamonds),
    coins: digits(totals.coins),
    supporters: digits(totals.supporters),
    newViewers: digits(totals.newViewers),
    peakViewers: digits(totals.peakViewers),
    lives: jsonList(response.lives)
      .filter(isJsonMap)
      .map((live) => ({
        title: jsonText(live.title) ?? '',
        isLive: live.status === 'live',
        startedAt: readDate(live.startedAt),
        time: jsonInt(live.sessionSeconds),
        diamonds: digits(live.receivedDiamonds),
      })),
  };
}

const digits = (value: unknown): string => jsonText(value) ?? '0';

/** Formats seconds as 59s, 1min or 1h 30min. */
export function sessionTime(seconds: number): string {
  const minutes = Math.floor(seconds / 60);
  if (seconds < 60) return tr('{0}s', [seconds]);
  return minutes < 60 ? tr('{0}min', [minutes]) : tr('{0}h {1}min', [Math.floor(minutes / 60), minutes % 60]);
}
