/** Which users follow which others. */
export class Follows {
  private readonly followed = new Map<string, Set<string>>();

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
    for (const followed of this.followed.values()) followed.delete(personId);
  }

  read(): [string, string[]][] {
    return [...this.followed].map(([follower, followed]) => [follower, [...followed]]);
  }

  restore(follows: [string, string[]][]): void {
    for (const [follower, followed] of follows) this.followed.set(follower, new Set(followed));
  }
}
