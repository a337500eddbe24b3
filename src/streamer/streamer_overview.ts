import type { OrvikApi } from '../data/api.ts';
import { connectionFailure } from '../data/api_failure.ts';
import { readDate } from '../data/instant.ts';
import { isJsonMap, type JsonMap, jsonInt, jsonList, jsonMap, jsonText } from '../data/json.ts';
import { ServerState } from '../data/server_state.ts';
import { tr } from '../i18n/locale.ts';

export type OverviewDays = 7 | 30;

/** What the lives of a period have brought: amounts as the service sends them, times in seconds. */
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

/** A streamer's own figures. */
export class StreamerOverview extends ServerState<Overview> {
  days: OverviewDays = 7;

  constructor(api: OrvikApi) {
    super(api, connectionFailure('Não foi possível carregar seu desempenho. Tente novamente.'));
  }

  /** Another period clears the figures of the old one. */
  choose(days: OverviewDays): void {
    if (days !== this.days) this.value = undefined;
    this.days = days;
    void this.load();
  }

  protected async read(): Promise<Overview> {
    return readOverview(await this.api.request('GET', `/streamer/overview?days=${this.days}`));
  }

  /** The same words for every reason. */
  protected override fail(): void {
    super.fail(this.unknownFailure);
  }
}

function readOverview(answer: JsonMap): Overview {
  const totals = jsonMap(answer.totals);
  return {
    sessions: digits(totals.sessions),
    time: jsonInt(totals.sessionSeconds),
    diamonds: digits(totals.diamonds),
    coins: digits(totals.coins),
    supporters: digits(totals.supporters),
    newViewers: digits(totals.newViewers),
    peakViewers: digits(totals.peakViewers),
    lives: jsonList(answer.lives)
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

/** 59s, 1min, 1h 30min. */
export function sessionTime(seconds: number): string {
  const minutes = Math.floor(seconds / 60);
  if (seconds < 60) return tr('{0}s', [seconds]);
  return minutes < 60 ? tr('{0}min', [minutes]) : tr('{0}h {1}min', [Math.floor(minutes / 60), minutes % 60]);
}
