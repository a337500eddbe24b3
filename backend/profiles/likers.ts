import { livesOf } from '../lives/set_up_lives.ts';
import type { Service } from '../service.ts';

const all = new WeakMap<Service, Likers>();

export function likersOf(service: Service): Likers {
  return all.get(service)!;
}

/** Counts how many users have liked a host's lives. */
export function likers(service: Service): void {
  const likers = new Likers();
  all.set(service, likers);
  livesOf(service).onLike((room, person) => likers.add(room.host.id, person.id));
  service.onDeparture((personId) => {
    likers.remove(personId);
    return undefined;
  });
  service.keep('likers', likers);
}

/** Each user counts once per host. */
class Likers {
  private readonly byHost = new Map<string, Set<string>>();

  count(hostId: string): number {
    return this.byHost.get(hostId)?.size ?? 0;
  }

  add(hostId: string, personId: string): void {
    const people = this.byHost.get(hostId) ?? new Set();
    this.byHost.set(hostId, people.add(personId));
  }

  remove(personId: string): void {
    this.byHost.delete(personId);
    for (const people of this.byHost.values()) people.delete(personId);
  }

  read(): [string, string[]][] {
    return [...this.byHost].map(([host, people]) => [host, [...people]]);
  }

  restore(kept: [string, string[]][]): void {
    for (const [host, people] of kept) this.byHost.set(host, new Set(people));
  }
}
