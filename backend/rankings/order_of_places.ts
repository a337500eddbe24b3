export interface Total {
  personId: string;
  diamonds: bigint;
  /** When the last of them came. */
  reachedAt: number;
}

/** Adds up what belongs to each person. */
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

  /** Most first. */
  get ranked(): Total[] {
    return [...this.byPerson.values()].sort(byDiamonds);
  }
}

/** Of those with as many, whoever had them first stands first: nobody changes places by themselves. */
function byDiamonds(one: Total, other: Total): number {
  if (one.diamonds !== other.diamonds) return one.diamonds > other.diamonds ? -1 : 1;
  return one.reachedAt - other.reachedAt || (one.personId < other.personId ? -1 : 1);
}
