/*
 * Opens, finds and closes sessions held in memory. `find` hashes the token it gets and looks up
 * the result, so a token can't be recovered once `open` has returned it.
 */
import { createHash, randomBytes } from 'node:crypto';

export interface Session {
  personId: string;
  device: string;
  createdAt: string;
}

/** Only fingerprints of the tokens are kept: a look at the memory gives nobody a session. */
export class Sessions {
  private readonly byFingerprint = new Map<string, Session>();

  open(session: Session): string {
    const token = randomBytes(32).toString('base64url');
    this.byFingerprint.set(fingerprint(token), session);
    return token;
  }

  find(token: string): Session | undefined {
    return this.byFingerprint.get(fingerprint(token));
  }

  /**
   * Compares identity, so it needs the object that `find` returned; an equal copy closes nothing.
   */
  close(session: Session): void {
    this.closeWhere((candidate) => candidate === session);
  }

  closeAllOf(personId: string, except?: Session): void {
    this.closeWhere((candidate) => candidate.personId === personId && candidate !== except);
  }

  private closeWhere(matches: (session: Session) => boolean): void {
    // A Map allows deleting the current entry during iteration without skipping others.
    for (const [key, session] of this.byFingerprint) if (matches(session)) this.byFingerprint.delete(key);
  }
}

function fingerprint(token: string): string {
  return createHash('sha256').update(token).digest('hex');
}
