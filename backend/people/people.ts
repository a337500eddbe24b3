import { randomInt, randomUUID } from 'node:crypto';
import { Emitter } from '../emitter.ts';
import { ApiError } from '../http/router.ts';
import type { ProfileCard } from '../profiles/card_data.ts';
import { Records, WatchedRecords } from '../restart/records.ts';
import type { Membership } from '../svip/membership.ts';

export interface Person {
  id: string;
  /** The short numeric id that users share with each other. */
  publicId: string;
  displayName: string;
  role: string;
  email: string | null;
  phone: string | null;
  avatarUrl: string | null;
  profileCompleted: boolean;
  createdAt: string;
  /** Undefined if the user has no password. */
  passwordHash?: string;
  /** Whether the user is anonymous in rankings. */
  hidesInRankings?: boolean;
  /** Frames, bubbles and entrances, by kind: what the user owns until when, and what they wear. */
  wardrobe?: Record<string, { owned: Record<string, string | null>; worn: string | null }>;
  /** What the user's profile card in lives shows. */
  profileCard?: ProfileCard;
  svip?: Membership;
  /** What a former member chose for `anonymousRanking`. It applies again when they have the benefit again. */
  anonymousRanking?: boolean;
  /** Whether the user's diamonds can't be spent. */
  walletFrozen?: boolean;
  /** Created during the public demonstration, and deleted after a day. */
  demo?: 'registered';
}

export class People {
  /** A user's frame, membership or chat bubble has changed. */
  readonly looksChanged = new Emitter<[person: Person]>();
  readonly byId = new WatchedRecords<Person>();
  /** Deleted accounts. Sample people among them must not be created again at the next start. */
  readonly deletedIds = new Records<true>();
  /** Ids by public id, e-mail address and phone number. Searching all accounts would block other requests. */
  private readonly ids = new Map<string, string>();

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
    this.index(person);
    return this.byId.set(person.id, person).get(person.id)!;
  }

  /** Call it after changing a user's e-mail address or phone number, so that the user is found by it. */
  index({ id, publicId, email, phone }: Person): void {
    for (const name of [publicId, email, phone]) if (name) this.ids.set(name, id);
  }

  all(): Person[] {
    return [...this.byId.values()];
  }

  find(id: string): Person | undefined {
    return this.byId.get(id);
  }

  /** Finds a user by id or public id. Throws if there is none. */
  get(id: string): Person {
    const person = this.byId.get(id) ?? this.findBy('publicId', id);
    if (!person) throw new ApiError(404, 'PERSON_NOT_FOUND', 'Não encontramos esta pessoa.');
    return person;
  }

  findByEmail(email: string): Person | undefined {
    return this.findBy('email', email.trim().toLowerCase());
  }

  findByPhone(phone: string): Person | undefined {
    return this.findBy('phone', phone);
  }

  findBy(field: 'publicId' | 'email' | 'phone', value: string): Person | undefined {
    const person = this.byId.get(this.ids.get(value) ?? '');
    return person?.[field] === value ? person : undefined;
  }

  remove(id: string): void {
    const person = this.byId.get(id);
    for (const name of [person?.publicId, person?.email, person?.phone]) {
      if (name && this.ids.get(name) === id) this.ids.delete(name);
    }
    this.byId.delete(id);
    this.deletedIds.set(id, true);
  }

  restore(people: Map<string, Person>): void {
    for (const person of people.values()) {
      const sample = this.byId.get(person.id);
      if (sample) {
        // Updated in place, because other features already refer to the sample people.
        for (const field of Object.keys(sample)) if (!(field in person)) Reflect.deleteProperty(sample, field);
        Object.assign(sample, person);
      } else {
        this.byId.set(person.id, person);
      }
      this.index(person);
    }
  }

  private freePublicId(): string {
    for (;;) {
      const candidate = String(randomInt(10_000_000, 99_999_999));
      if (!this.ids.has(candidate)) return candidate;
    }
  }
}

/** The part of a user's profile that everybody can see. */
export function publicProfile(person: Person) {
  const { id, publicId, displayName, avatarUrl } = person;
  return { id, publicId, displayName, avatarUrl };
}

/** The profile that users see of themselves. */
export function ownProfile(person: Person) {
  const { role, email, phone, profileCompleted } = person;
  return { ...publicProfile(person), role, email, phone, profileCompleted };
}
