import { Records } from '../restart/records.ts';

/** Which users have blocked which others. */
export class Blocks {
  /** Named by both users, oldest first. */
  readonly pairs = new Records<true>();

  has(by: string, blocked: string): boolean {
    return this.pairs.has(`${by} ${blocked}`);
  }

  /** Whether either of two users has blocked the other. */
  between(one: string, other: string): boolean {
    return this.has(one, other) || this.has(other, one);
  }

  set(by: string, blocked: string, blocking: boolean): void {
    this.pairs.delete(`${by} ${blocked}`);
    if (blocking) this.pairs.set(`${by} ${blocked}`, true);
  }

  /** Latest first. */
  of(by: string): string[] {
    const pairs = [...this.pairs.keys()].reverse().map((name) => name.split(' '));
    return pairs.flatMap(([blocker, blocked]) => (blocker === by ? [blocked!] : []));
  }

  remove(personId: string): void {
    for (const name of this.pairs.keys()) if (name.split(' ').includes(personId)) this.pairs.delete(name);
  }
}
