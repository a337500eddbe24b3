import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure, failureText } from '../../data/api_failure.ts';
import { type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { LiveSupporter } from '../room/live_supporter.ts';

/**
 * People by what they gave or got. It lives as long as the stay in a live: a sheet that is opened again begins with what
 * was known, and a list stays in sight while its next version is on the way.
 */
export abstract class RankedPeople extends Notifier {
  people: readonly LiveSupporter[] = [];
  loading = false;
  /** Translated. */
  failure: string | undefined;
  /** More can be asked for. */
  hasMore = false;
  private readonly loads = new StaleGuard();

  constructor(protected readonly api: OrvikApi) {
    super();
  }

  /** Whether there is anything to ask for. */
  get isOffered(): boolean {
    return true;
  }

  /** Loads the list anew, from its beginning. */
  abstract refresh(): Promise<void>;

  /** Of overlapping loads only the latest counts. */
  protected async load(address: string, take: (answer: JsonMap) => void): Promise<void> {
    const current = this.loads.begin();
    this.loading = true;
    this.failure = undefined;
    this.notify();
    try {
      const answer = await this.api.request('GET', address);
      if (current()) take(answer);
    } catch (error) {
      if (!current()) return;
      this.failure = failureText(error, tr('Não foi possível carregar. Tente novamente.'));
      if (error instanceof ApiFailure && [401, 403, 404].includes(error.status)) this.forget();
    }
    if (!current()) return;
    this.loading = false;
    this.notify();
  }

  /** Nobody may see the list any more. */
  protected forget(): void {
    this.people = [];
    this.hasMore = false;
  }
}

/** Adds the rows of an answer to a list, each person once. */
export function withRows(known: readonly LiveSupporter[], rows: unknown, field: 'user' | 'person'): LiveSupporter[] {
  const people = new Map(known.map((ranked) => [placeKey(ranked), ranked]));
  for (const row of jsonList(rows)) {
    const ranked = readRankedPerson(jsonMap(row), field);
    const key = placeKey(ranked);
    if (key && !people.has(key)) people.set(key, ranked);
  }
  return [...people.values()];
}

/** Reads somebody's place in a list of those who gave or got most. `field` names where the person stands. */
function readRankedPerson(row: JsonMap, field: 'user' | 'person'): LiveSupporter {
  return new LiveSupporter({ ...row, person: { ...jsonMap(row[field]), ...('frame' in row && { frame: row.frame }) } });
}

/** What tells a place from the others; nothing for one that can't be shown. */
export function placeKey({ person, rank, diamonds }: LiveSupporter): string {
  return person.id || (rank > 0 && diamonds > 0n ? `anonymous-rank-${rank}` : '');
}
