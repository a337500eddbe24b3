import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';

/** Levels are earned with recharges, or bought as plans. */
export type Mode = 'recharge' | 'plan';

interface Change {
  id: string;
  targetMode: Mode;
  notice: string;
  effectiveAt: string;
  /** How long members keep what they won before. */
  keptSeconds: number;
}

interface State {
  mode: Mode;
  /** The last change that has happened, and one that is yet to come. */
  last?: Change;
  next?: Change;
}

/** How one becomes a member at present, and how that changes. */
export class Acquisition {
  private state: State = { mode: 'plan' };
  private readonly service: Service;
  private cancel = () => {};

  constructor(service: Service) {
    this.service = service;
    service.keep('svip acquisition', {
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

  /** Announces another mode, which begins after so many seconds. */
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

  /** Until when a member keeps what they won before the last change; nothing for everybody else. */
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
