import type { Session } from '../accounts/sessions.ts';

interface Ownership {
  id: string;
  owned: boolean;
  expiresAt: string | null;
}

/**
 * What each session was last shown of a collection. Two devices that buy the same thing at once both offer it as new:
 * whoever is second has agreed to no renewal, and must not pay for one.
 */
export class ShownItems {
  private readonly ends = new WeakMap<Session, Map<string, string | null | undefined>>();

  tell(session: Session, items: readonly Ownership[]): void {
    this.ends.set(session, new Map(items.map(({ id, owned, expiresAt }) => [id, owned ? expiresAt : undefined])));
  }

  /** Somebody owns this, and for another time than this session knows. */
  isOutdated(session: Session, id: string, ownership: { expiresAt: string | null } | undefined): boolean {
    const shown = this.ends.get(session);
    return ownership !== undefined && shown !== undefined && shown.get(id) !== ownership.expiresAt;
  }
}
