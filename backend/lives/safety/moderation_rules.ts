import { minute } from '../../../contract/durations.ts';
import { ApiError } from '../../http/router.ts';
import type { Text } from '../../i18n/phrases.ts';
import type { Person } from '../../people/people.ts';

export const actions = ['mute', 'unmute', 'remove', 'ban', 'unban', 'promote', 'demote'] as const;
export type ModerationAction = (typeof actions)[number];

/** How long a removed user stays out. The message below names the same time. */
const removalLength = 5 * minute;
const maxHistoryLength = 50;
const shownRestrictions = 100;

interface Restriction {
  displayName: string;
  mutedUntil?: number;
  removedUntil?: number;
  banned?: boolean;
}

/** An entry of the moderation history. */
interface HistoryEntry {
  action: ModerationAction;
  target_name: string;
  actor_name: string;
  reason: Text;
  created_at: string;
}

export interface ModerationOrder {
  action: ModerationAction;
  target: Person;
  actorName: string;
  reason: Text;
  /** How long the user is muted, in seconds. */
  durationSeconds?: number;
  /** Bans the user from all lives of the host instead of this one. */
  inAllLives?: boolean;
}

/** The users whom a host has banned from all their lives: names by id. */
export type HostBans = Map<string, string>;

/** The moderators and restrictions of a live. */
export class RoomModeration {
  /** User ids. */
  readonly moderators = new Set<string>();
  private readonly restrictions = new Map<string, Restriction>();
  /** Latest first. */
  history: HistoryEntry[] = [];

  constructor(
    private readonly hostId: string,
    private readonly hostBans: HostBans,
    private readonly now: () => number,
  ) {}

  /** Removed moderators can't moderate until they may return. */
  mayModerate(personId: string): boolean {
    return personId === this.hostId || (this.moderators.has(personId) && !this.refusalOf(personId));
  }

  isBannedByHost(personId: string): boolean {
    return this.hostBans.has(personId);
  }

  /** Returns why a user can't take part, or undefined if they can. */
  refusalOf(personId: string): ApiError | undefined {
    const { banned, removedUntil = 0 } = this.restrictions.get(personId) ?? {};
    if (this.isBannedByHost(personId)) {
      return new ApiError(403, 'LIVE_HOST_BANNED', 'Seu acesso às lives desta pessoa foi bloqueado.');
    }
    if (banned) return new ApiError(403, 'LIVE_BANNED', 'A moderação bloqueou seu acesso a esta live.');
    if (removedUntil <= this.now()) return undefined;
    return new ApiError(403, 'LIVE_REMOVED', 'A moderação removeu você desta live. Aguarde até 5 minutos para voltar.');
  }

  mutedUntil(personId: string): string | null {
    const { mutedUntil = 0 } = this.restrictions.get(personId) ?? {};
    return mutedUntil > this.now() ? iso(mutedUntil) : null;
  }

  apply({ action, target, actorName, reason, durationSeconds = 300, inAllLives }: ModerationOrder): void {
    const { id, displayName } = target;
    const now = this.now();
    switch (action) {
      case 'promote':
        this.moderators.add(id);
        break;
      case 'demote':
        this.moderators.delete(id);
        break;
      case 'mute':
        this.restrict(target, { mutedUntil: now + durationSeconds * 1000 });
        break;
      case 'unmute':
        this.restrict(target, { mutedUntil: undefined });
        break;
      case 'remove':
        this.restrict(target, { removedUntil: now + removalLength });
        break;
      case 'ban':
        if (inAllLives) this.hostBans.set(id, displayName);
        else this.restrict(target, { banned: true });
        break;
      case 'unban':
        this.restrict(target, { banned: undefined, removedUntil: undefined });
        this.hostBans.delete(id);
    }
    const entry = { action, target_name: displayName, actor_name: actorName, reason, created_at: iso(now) };
    this.history = [entry, ...this.history].slice(0, maxHistoryLength);
  }

  /** Current restrictions, latest first. */
  get active() {
    const now = this.now();
    const here = [...this.restrictions]
      .filter(([, { banned, mutedUntil = 0, removedUntil = 0 }]) => banned || Math.max(mutedUntil, removedUntil) > now)
      .map(([id, { displayName, banned = false, ...until }]) => {
        const [mutedUntil, removedUntil] = [until.mutedUntil ?? 0, until.removedUntil ?? 0];
        return {
          id,
          displayName,
          banned: banned || this.isBannedByHost(id),
          removedUntil: removedUntil > now ? iso(removedUntil) : null,
          mutedUntil: mutedUntil > now ? iso(mutedUntil) : null,
        };
      });
    const everywhere = [...this.hostBans]
      .filter(([id]) => !here.some((restricted) => restricted.id === id))
      .map(([id, displayName]) => ({ id, displayName, banned: true, removedUntil: null, mutedUntil: null }));
    return [...everywhere, ...here].reverse().slice(0, shownRestrictions);
  }

  forget(personId: string): void {
    this.moderators.delete(personId);
    this.restrictions.delete(personId);
  }

  read() {
    return { moderators: [...this.moderators], restrictions: [...this.restrictions], deeds: this.history };
  }

  restore({ moderators, restrictions, deeds }: ReturnType<RoomModeration['read']>): void {
    for (const id of moderators) this.moderators.add(id);
    for (const [id, restriction] of restrictions) this.restrictions.set(id, restriction);
    this.history = deeds;
  }

  private restrict({ id, displayName }: Person, changes: Partial<Restriction>): void {
    const restriction = { ...this.restrictions.get(id), displayName, ...changes };
    // Deleted first, so that the latest restriction is the last entry.
    this.restrictions.delete(id);
    this.restrictions.set(id, restriction);
  }
}

function iso(time: number): string {
  return new Date(time).toISOString();
}
