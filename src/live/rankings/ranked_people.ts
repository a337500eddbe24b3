import type { OrvikApi } from '../../data/api.ts';
import { type ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import { type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { ServerState } from '../../data/server_state.ts';
import { LiveSupporter } from '../room/live_supporter.ts';

export interface RankedList {
  readonly people: readonly LiveSupporter[];
  /** Whether there are further pages. */
  readonly hasMore?: boolean;
}

const nobody: readonly LiveSupporter[] = [];

/**
 * A list of users by diamonds sent or received. It is kept for the whole visit to a live: a reopened sheet shows the
 * last known list, which stays visible while a new one loads.
 */
export abstract class RankedPeople<T extends RankedList = RankedList> extends ServerState<T> {
  constructor(api: OrvikApi) {
    super(api, connectionFailure('Não foi possível carregar. Tente novamente.'));
  }

  get people(): readonly LiveSupporter[] {
    return this.value?.people ?? nobody;
  }

  get hasMore(): boolean {
    return this.value?.hasMore === true;
  }

  /** Whether the back-end offers this list. */
  get isOffered(): boolean {
    return true;
  }

  /** Reloads the list from its first page. */
  abstract refresh(): Promise<void>;

  protected override fail(failure: ApiFailure): void {
    super.fail(failure);
    // The user may no longer see the list.
    if ([401, 403, 404].includes(failure.status)) this.forget();
  }

  protected forget(): void {
    this.value = undefined;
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

/** Identifies a row: by its user, or by its rank for an anonymous one. Undefined for rows that can't be shown. */
export function placeKey({ person, rank, diamonds }: LiveSupporter): string | undefined {
  if (person.id) return person.id;
  return rank > 0 && diamonds > 0n ? `anonymous-rank-${rank}` : undefined;
}
