import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';

/** Whether levels are earned by recharges or bought as plans. */
type Mode = 'recharge' | 'plan';

interface Change {
  id: string;
  targetMode: Mode;
  notice: string;
  effectiveAt: string;
  /** How long members keep a level from the earlier mode. */
  keptSeconds: number;
}

interface State {
  mode: Mode;
  /** The latest change that took effect, and a scheduled one. */
  last?: Change;
  next?: Change;
}

/** The current way to become a member, and scheduled changes to it. */
export class Acquisition {
  private state: State = { mode: 'plan' };
  private cancel = () => {};

  constructor(private readonly service: Service) {
    service.persist('svip acquisition', {
      read: () => this.state,
      restore: (state) => {
        this.state = state;
        this.wait();
      },
    });
  }

  get mode(): Mode {
    return this.state.mode;
  }

  /** Schedules a change to another mode. */
  change(targetMode: Mode, { seconds = 0, keptSeconds = 0, notice = '' }): void {
    const effectiveAt = this.service.clock.iso(seconds * 1000);
    this.state = {
      ...this.state,
      next: { id: `to-${targetMode}-${effectiveAt}`, targetMode, notice, effectiveAt, keptSeconds },
    };
    this.wait();
  }

  of(person: Person) {
    const { mode, last, next } = this.state;
    const legacyUntil = this.legacyUntil(person);
    return {
      displayMode: legacyUntil && last ? otherMode(last.targetMode) : mode,
      globalMode: mode,
      canAcquire: !legacyUntil,
      legacyUntil: legacyUntil ?? null,
      transition: legacyUntil && last ? viewOf(last) : null,
      pendingTransition: next ? { ...viewOf(next), targetMode: next.targetMode } : null,
    };
  }

  /** Until when a member keeps the level from before the last change. Undefined if that doesn't apply. */
  private legacyUntil({ svip }: Person): string | undefined {
    const { last } = this.state;
    if (!last || !svip || (svip.since ?? '') >= last.effectiveAt) return undefined;
    const until = Math.min(Date.parse(last.effectiveAt) + last.keptSeconds * 1000, Date.parse(svip.expiresAt));
    return until > this.service.clock.now() ? new Date(until).toISOString() : undefined;
  }

  private wait(): void {
    this.cancel();
    const { next } = this.state;
    if (!next) return;
    const begin = () => {
      this.state = { mode: next.targetMode, last: next };
    };
    const rest = Date.parse(next.effectiveAt) - this.service.clock.now();
    if (rest > 0) this.cancel = this.service.clock.after(rest, begin);
    else begin();
  }
}

const otherMode = (mode: Mode): Mode => (mode === 'plan' ? 'recharge' : 'plan');
const viewOf = ({ id, notice, effectiveAt }: Change) => ({ id, notice, effectiveAt });
