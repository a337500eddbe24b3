import type { OrvikApi } from '../../data/api.ts';
import { ApiFailure, failureText } from '../../data/api_failure.ts';
import { type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { LiveSupporter } from '../room/live_supporter.ts';

/**
 * A list of users by diamonds sent or received. It is kept for the whole visit to a live: a reopened sheet shows the
 * last known list, which stays visible while a new one loads.
 */
export abstract class RankedPeople extends Notifier {
  people: readonly LiveSupporter[] = [];
  loading = false;
  /** Translated. */
  failure: string | undefined;
  /** Whether there are further pages. */
  hasMore = false;
  private readonly loads = new StaleGuard();

  constructor(protected readonly api: OrvikApi) {
    super();
  }

  /** Whether the back-end offers this list. */
  get isOffered(): boolean {
    return true;
  }

  /** Reloads the list from its first page. */
  abstract refresh(): Promise<void>;

  /** When loads overlap, only the latest one updates the state. */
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

  /** Called when the user may no longer see the list. */
  protected forget(): void {
    this.people = [];
    this.hasMore = false;
  }
}

/** Returns `known` with the rows of a response added, without repeats. */
export function withRows(known: readonly LiveSupporter[], rows: unknown, field: 'user' | 'person'): LiveSupporter[] {
  const people = new Map(known.map((ranked) => [placeKey(ranked), ranked]));
  for (const row of jsonList(rows)) {
    const ranked = readRankedPerson(jsonMap(row), field);
    const key = placeKey(ranked);
    if (key && !people.has(key)) people.set(key, ranked);
  }
  return [...people.values()];
}

/** `field` is the row's key for the user. */
function readRankedPerson(row: JsonMap, field: 'user' | 'person'): LiveSupporter {
  return new LiveSupporter({ ...row, person: { ...jsonMap(row[field]), ...('frame' in row && { frame: row.frame }) } });
}

/** Identifies a row: by its user, or by its rank for an anonymous one. Empty for rows that can't be shown. */
export function placeKey({ person, rank, diamonds }: LiveSupporter): string {
  return person.id || (rank > 0 && diamonds > 0n ? `anonymous-rank-${rank}` : '');
}
