import { Records } from '../restart/records.ts';

/** Which users follow which others. */
export class Follows {
  readonly followed = new Records<Set<string>>();

  has(followerId: string, personId: string): boolean {
    return this.followed.get(followerId)?.has(personId) ?? false;
  }

  set(followerId: string, personId: string, following: boolean): void {
    const followed = this.followed.get(followerId) ?? new Set<string>();
    if (following) followed.add(personId);
    else followed.delete(personId);
    this.followed.set(followerId, followed);
  }

  followedBy(followerId: string): string[] {
    return [...(this.followed.get(followerId) ?? [])];
  }

  followersOf(personId: string): string[] {
    return [...this.followed].flatMap(([follower, followed]) => (followed.has(personId) ? [follower] : []));
  }

  remove(personId: string): void {
    this.followed.delete(personId);
    for (const [follower, followed] of this.followed) if (followed.delete(personId)) this.followed.touch(follower);
  }
}
