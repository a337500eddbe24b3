import { isJsonMap } from '../data/json.ts';
import { randomUuid } from '../data/uuid.ts';
import { Notifier } from '../toolkit/notifier.ts';
import type { SessionController } from './session_controller.ts';
import { deleteAllRecordings } from './stored_recordings.ts';

export type Draft = Readonly<Record<string, string>>;

const storageKey = 'orvik.drafts.v1';
/** Shared by all tabs. Its value changes when this user signs out in any of them. */
const signInKey = (person: string) => `orvik.drafts.stay.v1.${person}`;

/**
 * Text that the user has typed but not sent, by the name of its form. A draft survives closing the form, a lost session
 * and a reload (phones discard tabs in the background). It is deleted when it is sent, when the user signs out in any
 * tab, and when another user signs in.
 */
export class Drafts extends Notifier {
  private drafts: Readonly<Record<string, Draft>> = {};
  private owner: string | undefined;
  private isSignedIn = false;
  /** The value under `signInKey` when the drafts were written. */
  private signInId: string | null = null;
  private readonly unsubscribe: () => void;

  constructor(private readonly session: SessionController) {
    super();
    this.restore();
    this.unsubscribe = session.subscribe(() => this.sessionChanged());
    addEventListener('storage', this.checkSignOut);
    this.sessionChanged();
  }

  read(form: string): Draft | undefined {
    return this.drafts[form];
  }

  write(form: string, changes: Draft): void {
    this.save({ ...this.drafts, [form]: { ...this.drafts[form], ...changes } });
  }

  delete(form: string): void {
    const { [form]: _, ...others } = this.drafts;
    this.save(others);
  }

  /**
   * Returns the idempotency key for sending this content. The same content keeps its key, even after the form was
   * closed, so that the back-end recognises a retry.
   */
  requestKey(form: string, content: string): string {
    const { requestKey, attempted } = this.drafts[form] ?? {};
    if (requestKey !== undefined && attempted === content) return requestKey;
    const key = randomUuid();
    this.write(form, { requestKey: key, attempted: content });
    return key;
  }

  /** Deletes the draft after a successful request, unless another attempt has begun since. */
  sent(form: string, requestKey: string): void {
    if (this.drafts[form]?.requestKey === requestKey) this.delete(form);
  }

  dispose(): void {
    this.unsubscribe();
    removeEventListener('storage', this.checkSignOut);
    this.clearListeners();
  }

  private sessionChanged(): void {
    const { user, phase, message } = this.session;
    // `message` is set when a session was lost or is under review, but not when the user has signed out.
    const hasLeft = this.isSignedIn && !user && phase === 'anonymous' && message === undefined;
    const isSomebodyElse = user !== undefined && user.id !== this.owner;
    if (hasLeft || (isSomebodyElse && this.owner !== undefined)) deleteAllRecordings();
    this.isSignedIn = user !== undefined;
    if (isSomebodyElse) this.owner = user.id;
    if (hasLeft) this.changeSignInId();
    if (hasLeft || isSomebodyElse) this.deleteAll();
    else this.checkSignOut();
  }

  /** Detects a sign-out in another tab, also one that happened while this tab was suspended or closed. */
  private readonly checkSignOut = () => {
    if (this.signInId !== this.readSignInId()) this.deleteAll();
  };

  private deleteAll(): void {
    this.signInId = this.readSignInId();
    this.save({});
  }

  private readSignInId(): string | null {
    if (this.owner === undefined) return null;
    try {
      return localStorage.getItem(signInKey(this.owner));
    } catch {
      return null;
    }
  }

  private changeSignInId(): void {
    if (this.owner === undefined) return;
    try {
      localStorage.setItem(signInKey(this.owner), randomUuid());
    } catch {
      // Without storage, other tabs keep their drafts until another user signs in.
    }
  }

  private save(drafts: Readonly<Record<string, Draft>>): void {
    this.drafts = drafts;
    try {
      if (Object.keys(drafts).length === 0) sessionStorage.removeItem(storageKey);
      else sessionStorage.setItem(storageKey, JSON.stringify({ owner: this.owner, stay: this.signInId, drafts }));
    } catch {
      // Without storage, the drafts stay in memory.
    }
    this.notify();
  }

  private restore(): void {
    try {
      const kept: unknown = JSON.parse(sessionStorage.getItem(storageKey) ?? 'null');
      if (!isJsonMap(kept) || !isJsonMap(kept.drafts)) return;
      this.owner = typeof kept.owner === 'string' ? kept.owner : undefined;
      this.signInId = typeof kept.stay === 'string' ? kept.stay : null;
      this.drafts = kept.drafts as Record<string, Draft>;
    } catch {
      // Ignores content that can't be parsed.
    }
  }
}
