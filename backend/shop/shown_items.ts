import type { Session } from '../accounts/sessions.ts';

interface Ownership {
  id: string;
  owned: boolean;
  expiresAt: string | null;
}

/**
 * The items that each session was shown last. If two devices buy the same item at once, the second purchase would count
 * as a renewal that the user hasn't agreed to. This detects the case, so that it isn't charged.
 */
export class ShownItems {
  private readonly ends = new WeakMap<Session, Map<string, string | null | undefined>>();

  record(session: Session, items: readonly Ownership[]): void {
    this.ends.set(session, new Map(items.map(({ id, owned, expiresAt }) => [id, owned ? expiresAt : undefined])));
  }

  /** Whether the user owns the item, but until another date than the session was shown. */
  isOutdated(session: Session, id: string, ownership: { expiresAt: string | null } | undefined): boolean {
    const shown = this.ends.get(session);
    return ownership !== undefined && shown !== undefined && shown.get(id) !== ownership.expiresAt;
  }
}
