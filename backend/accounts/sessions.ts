import { createHash, randomBytes } from 'node:crypto';
import { Emitter } from '../emitter.ts';
import { WatchedRecords } from '../restart/records.ts';

export interface Session {
  personId: string;
  device: string;
  createdAt: string;
  /** The language of the latest request. */
  language?: string;
}

/** High, because visitors of the public demonstration share a few accounts. */
const maxSessionsPerUser = 300;

/** Stores only hashes of the tokens, so that a leaked state opens no session. */
export class Sessions {
  /** Also emitted for sessions that are only disconnected. */
  readonly closed = new Emitter<[session: Session]>();
  /** After a password reset, and when the account is deleted. */
  readonly allClosed = new Emitter<[personId: string]>();
  readonly byFingerprint = new WatchedRecords<Session>();

  open(session: Session): string {
    const own = [...this.byFingerprint.values()].filter(({ personId }) => personId === session.personId);
    // Closes the oldest ones, to make room for the new one.
    for (const oldest of own.slice(0, 1 - maxSessionsPerUser)) this.close(oldest);
    const token = randomBytes(32).toString('base64url');
    this.byFingerprint.set(fingerprint(token), session);
    return token;
  }

  find(token: string): Session | undefined {
    return this.byFingerprint.get(fingerprint(token));
  }

  close(session: Session): void {
    this.closeWhere((candidate) => candidate === session);
  }

  closeAllOf(personId: string): void {
    this.closeWhere((candidate) => candidate.personId === personId);
    this.allClosed.emit(personId);
  }

  /** Ends the sockets and media of sessions as if they were closed, but their users stay signed in. */
  disconnect(matches: (session: Session) => boolean): void {
    for (const session of this.byFingerprint.values()) if (matches(session)) this.closed.emit(session);
  }

  private closeWhere(matches: (session: Session) => boolean): void {
    for (const [key, session] of this.byFingerprint) {
      if (!matches(session)) continue;
      this.byFingerprint.delete(key);
      this.closed.emit(session);
    }
  }
}

function fingerprint(token: string): string {
  return createHash('sha256').update(token).digest('hex');
}
