import { Lives } from '../lives/lives.ts';
import { Records, setsIn } from '../restart/records.ts';
import type { Service } from '../service.ts';

/** Counts how many users have liked a host's lives. */
export function setUpLikers(service: Service): void {
  const likers = service.provide(new Likers());
  service.get(Lives).liked.subscribe((room, person) => likers.add(room.host.id, person.id));
  service.onAccountDeletion((personId) => likers.remove(personId));
  service.persistRecords('likers', likers.byHost, setsIn(likers.byHost));
}

/** Each user counts once per host. */
export class Likers {
  readonly byHost = new Records<Set<string>>();

  count(hostId: string): number {
    return this.byHost.get(hostId)?.size ?? 0;
  }

  add(hostId: string, personId: string): void {
    const people = this.byHost.get(hostId) ?? new Set();
    if (!people.has(personId)) this.byHost.set(hostId, people.add(personId));
  }

  remove(personId: string): void {
    this.byHost.delete(personId);
    for (const [host, people] of this.byHost) if (people.delete(personId)) this.byHost.touch(host);
  }
}
