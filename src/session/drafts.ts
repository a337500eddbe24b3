import { isJsonMap } from '../data/json.ts';
import { randomUuid } from '../data/uuid.ts';
import { Notifier } from '../toolkit/notifier.ts';
import type { SessionController } from './session_controller.ts';
import { deleteAllRecordings } from './stored_recordings.ts';

export type Draft = Readonly<Record<string, string>>;

const storageKey = 'orvik.drafts.v1';
/** Shared by all tabs: its value changes whenever this person signs out in one of them. */
const stayKey = (person: string) => `orvik.drafts.stay.v1.${person}`;

/**
 * What somebody has written and not yet sent, by the name of its form. It outlives the page of the form, a lost
 * session and a reload of the tab (phones close tabs that they don't show); it ends when it was sent, when its writer
 * signs out, in whatever tab, and when somebody else comes in.
 */
export class Drafts extends Notifier {
  private drafts: Readonly<Record<string, Draft>> = {};
  private owner: string | undefined;
  private isSignedIn = false;
  /** The stay in which the drafts were written. */
  private stay: string | null = null;
  private readonly stopFollowing: () => void;

  constructor(private readonly session: SessionController) {
    super();
    this.restore();
    this.stopFollowing = session.addListener(() => this.sessionChanged());
    addEventListener('storage', this.checkStay);
    this.sessionChanged();
  }

  read(form: string): Draft | undefined {
    return this.drafts[form];
  }

  write(form: string, changes: Draft): void {
    this.keep({ ...this.drafts, [form]: { ...this.drafts[form], ...changes } });
  }

  forget(form: string): void {
    const { [form]: _, ...others } = this.drafts;
    this.keep(others);
  }

  /**
   * The key under which a form sends this content: the same content keeps its key, so that the service takes a second
   * attempt for what it is, also when the form was closed in between.
   */
  requestKey(form: string, content: string): string {
    const { requestKey, attempted } = this.drafts[form] ?? {};
    if (requestKey !== undefined && attempted === content) return requestKey;
    const key = randomUuid();
    this.write(form, { requestKey: key, attempted: content });
    return key;
  }

  /** Forgets a form whose content has arrived, unless another attempt has begun since. */
  sent(form: string, requestKey: string): void {
    if (this.drafts[form]?.requestKey === requestKey) this.forget(form);
  }

  dispose(): void {
    this.stopFollowing();
    removeEventListener('storage', this.checkStay);
    this.clearListeners();
  }

  private sessionChanged(): void {
    const { user, phase, message } = this.session;
    // A session that was lost or is under review says so; a person who left of their own will is told nothing.
    const hasLeft = this.isSignedIn && !user && phase === 'anonymous' && message === undefined;
    const isSomebodyElse = user !== undefined && user.id !== this.owner;
    if (hasLeft || (isSomebodyElse && this.owner !== undefined)) deleteAllRecordings();
    this.isSignedIn = user !== undefined;
    if (isSomebodyElse) this.owner = user.id;
    if (hasLeft) this.endStay();
    if (hasLeft || isSomebodyElse) this.forgetAll();
    else this.checkStay();
  }

  /** The writer may have signed out in another tab, also while this one slept or was closed. */
  private readonly checkStay = () => {
    if (this.stay !== this.currentStay()) this.forgetAll();
  };

  private forgetAll(): void {
    this.stay = this.currentStay();
    this.keep({});
  }

  private currentStay(): string | null {
    if (this.owner === undefined) return null;
    try {
      return localStorage.getItem(stayKey(this.owner));
    } catch {
      return null;
    }
  }

  private endStay(): void {
    if (this.owner === undefined) return;
    try {
      localStorage.setItem(stayKey(this.owner), randomUuid());
    } catch {
      // Then the other tabs keep theirs until somebody else comes in.
    }
  }

  private keep(drafts: Readonly<Record<string, Draft>>): void {
    this.drafts = drafts;
    try {
      if (Object.keys(drafts).length === 0) sessionStorage.removeItem(storageKey);
      else sessionStorage.setItem(storageKey, JSON.stringify({ owner: this.owner, stay: this.stay, drafts }));
    } catch {
      // A browser that keeps nothing still has them in memory.
    }
    this.notify();
  }

  private restore(): void {
    try {
      const kept: unknown = JSON.parse(sessionStorage.getItem(storageKey) ?? 'null');
      if (!isJsonMap(kept) || !isJsonMap(kept.drafts)) return;
      this.owner = typeof kept.owner === 'string' ? kept.owner : undefined;
      this.stay = typeof kept.stay === 'string' ? kept.stay : null;
      this.drafts = kept.drafts as Record<string, Draft>;
    } catch {
      // Nothing that could be read.
    }
  }
}
