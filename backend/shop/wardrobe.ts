import { day } from '../../contract/durations.ts';
import type { Clock } from '../clock.ts';
import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';

interface Look {
  id: string;
}

/** When the ownership ends; null means never. */
interface Ownership {
  expiresAt: string | null;
}

/** The items of one kind that a user owns, and which one they wear. The data is stored with the user. */
export class Wardrobe<T extends Look> {
  constructor(
    private readonly kind: string,
    private readonly looks: readonly T[],
  ) {}

  find(id: unknown): T {
    const look = this.looks.find((look) => look.id === id);
    if (!look) throw new ApiError(404, 'NOT_FOUND', 'Este item não existe mais.');
    return look;
  }

  /** Gives an item for some days, which are added to the remaining ones, or permanently if `days` is null. */
  give(clock: Clock, person: Person, id: string, days: number | null): void {
    const left = this.ownership(clock, person, id);
    const isForEver = days === null || left?.expiresAt === null;
    const start = left?.expiresAt ? Date.parse(left.expiresAt) : clock.now();
    this.of(person).owned[id] = isForEver ? null : new Date(start + days * day).toISOString();
  }

  /** Returns undefined if the user has never had the item, or if it has expired. */
  ownership(clock: Clock, person: Person, id: string): Ownership | undefined {
    const expiresAt = person.wardrobe?.[this.kind]?.owned[id];
    return expiresAt === undefined || hasEnded(clock, expiresAt) ? undefined : { expiresAt };
  }

  /** Null takes off the current item. */
  wear(clock: Clock, person: Person, id: unknown): void {
    if (id !== null && !this.ownership(clock, person, this.find(id).id)) {
      throw new ApiError(409, 'NOT_OWNED', 'Você não tem mais este item.');
    }
    this.of(person).worn = id as string | null;
  }

  /** The worn item as others see it. It may have just expired, so clients check the date. */
  wornBy(person: Person): (T & Ownership) | undefined {
    const kept = person.wardrobe?.[this.kind];
    return kept?.worn ? { ...this.find(kept.worn), expiresAt: kept.owned[kept.worn] ?? null } : undefined;
  }

  /** Takes off the worn item if it has expired. Returns whether it did. */
  takeOffEnded(clock: Clock, person: Person): boolean {
    const kept = person.wardrobe?.[this.kind];
    if (!kept?.worn || !hasEnded(clock, kept.owned[kept.worn] ?? null)) return false;
    kept.worn = null;
    return true;
  }

  private of(person: Person) {
    person.wardrobe ??= {};
    person.wardrobe[this.kind] ??= { owned: {}, worn: null };
    return person.wardrobe[this.kind]!;
  }
}

function hasEnded(clock: Clock, expiresAt: string | null): boolean {
  return expiresAt !== null && Date.parse(expiresAt) <= clock.now();
}
