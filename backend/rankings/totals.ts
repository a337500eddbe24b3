import type { People, Person } from '../people/people.ts';

export interface Total {
  personId: string;
  diamonds: bigint;
  /** When the latest of these diamonds arrived. */
  reachedAt: number;
}

/** Sums up diamonds per user. */
export class Totals {
  private readonly byPerson = new Map<string, Total>();

  add(personId: string, diamonds: bigint, at: number): void {
    const known = this.byPerson.get(personId);
    this.byPerson.set(personId, {
      personId,
      diamonds: diamonds + (known?.diamonds ?? 0n),
      reachedAt: Math.max(at, known?.reachedAt ?? 0),
    });
  }

  /** Highest first. */
  get ranked(): Total[] {
    return [...this.byPerson.values()].sort(byDiamonds);
  }
}

export interface Place {
  rank: number;
  person: Person;
  diamonds: bigint;
}

/** The places for these totals, highest first. Skips deleted accounts. */
export function placesOf(totals: Total[], people: People): Place[] {
  return totals
    .flatMap(({ personId, diamonds }) => {
      const person = people.find(personId);
      return person && diamonds > 0n ? [{ person, diamonds }] : [];
    })
    .map((place, index) => ({ rank: index + 1, ...place }));
}

/** With equal totals, the user who reached it first ranks higher, so that places don't swap by themselves. */
function byDiamonds(one: Total, other: Total): number {
  if (one.diamonds !== other.diamonds) return one.diamonds > other.diamonds ? -1 : 1;
  return one.reachedAt - other.reachedAt || (one.personId < other.personId ? -1 : 1);
}
