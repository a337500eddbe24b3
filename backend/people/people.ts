import { randomInt, randomUUID } from 'node:crypto';
import { ApiError } from '../http/router.ts';
import type { ProfileCard } from '../profiles/card_data.ts';
import type { Membership } from '../svip/membership.ts';

export interface Person {
  id: string;
  /** The short number that people tell each other. */
  publicId: string;
  displayName: string;
  role: string;
  email: string | null;
  phone: string | null;
  avatarUrl: string | null;
  profileCompleted: boolean;
  createdAt: string;
  /** Absent for somebody who can't sign in with a password. */
  passwordHash?: string;
  /** Nobody learns from a ranking who this is. */
  hidesInRankings?: boolean;
  /** What they own to be seen with, by kind. */
  wardrobe?: Record<string, { owned: Record<string, string | null>; worn: string | null }>;
  /** What they tell about themselves in lives. */
  profileCard?: ProfileCard;
  svip?: Membership;
  /** Their diamonds can't be spent. */
  walletFrozen?: boolean;
  /** Made during the public demonstration: gone after a day. */
  demo?: 'registered';
}

export class People {
  private readonly byId = new Map<string, Person>();
  private readonly removed = new Set<string>();
  private readonly onlookers: ((person: Person) => void)[] = [];

  add(details: Partial<Person> & { createdAt: string }): Person {
    const person: Person = {
      id: randomUUID(),
      publicId: this.freePublicId(),
      displayName: 'Novo usuário',
      role: 'user',
      email: null,
      phone: null,
      avatarUrl: null,
      profileCompleted: true,
      ...details,
    };
    this.byId.set(person.id, person);
    return person;
  }

  all(): Person[] {
    return [...this.byId.values()];
  }

  find(id: string): Person | undefined {
    return this.byId.get(id);
  }

  /** By id or public id. */
  get(id: string): Person {
    const person = this.byId.get(id) ?? this.all().find((candidate) => candidate.publicId === id);
    if (!person) throw new ApiError(404, 'PERSON_NOT_FOUND', 'Não encontramos esta pessoa.');
    return person;
  }

  withEmail(email: string): Person | undefined {
    const wanted = email.trim().toLowerCase();
    return this.all().find((person) => person.email === wanted);
  }

  withPhone(phone: string): Person | undefined {
    return this.all().find((person) => person.phone === phone);
  }

  /** Called when somebody wears something else from now on. */
  onLooksChanged(run: (person: Person) => void): void {
    this.onlookers.push(run);
  }

  looksChanged(person: Person): void {
    for (const run of this.onlookers) run(person);
  }

  remove(id: string): void {
    this.byId.delete(id);
    this.removed.add(id);
  }

  /** Those whose account was deleted: sample people must not rise again with the next start. */
  get departed(): string[] {
    return [...this.removed];
  }

  read(): Person[] {
    return this.all();
  }

  restore(people: Person[]): void {
    for (const person of people) {
      // Others already hold the sample people.
      this.byId.set(person.id, Object.assign(this.byId.get(person.id) ?? {}, person));
    }
  }

  private freePublicId(): string {
    for (;;) {
      const candidate = String(randomInt(10_000_000, 99_999_999));
      if (!this.all().some((person) => person.publicId === candidate)) return candidate;
    }
  }
}

/** What everybody may see of a person. */
export function publicProfile(person: Person) {
  const { id, publicId, displayName, avatarUrl } = person;
  return { id, publicId, displayName, avatarUrl };
}

/** What a person sees of themselves. */
export function ownProfile(person: Person) {
  const { role, email, phone, profileCompleted } = person;
  return { ...publicProfile(person), role, email, phone, profileCompleted };
}
