import { Lives } from '../lives/lives.ts';
import type { Service } from '../service.ts';

/** Counts how many users have liked a host's lives. */
export function likers(service: Service): void {
  const likers = service.provide(new Likers());
  service.get(Lives).liked.subscribe((room, person) => likers.add(room.host.id, person.id));
  service.onDeparture((personId) => {
    likers.remove(personId);
    return undefined;
  });
  service.keep('likers', likers);
}

/** Each user counts once per host. */
export class Likers {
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
