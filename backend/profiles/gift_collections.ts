import { Giving } from '../gifts/giving.ts';
import { Lives } from '../lives/lives.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';

const directions = ['sent', 'received'] as const;
export type Direction = (typeof directions)[number];

/** Counts the gifts that users give each other, in lives and in chats. */
export function setUpGiftCollections(service: Service): void {
  const collections = service.provide(new GiftCollections());
  service.get(Giving).given.subscribe((giverId, receiverId, { id }, quantity) => {
    collections.add(giverId, 'sent', id, quantity);
    collections.add(receiverId, 'received', id, quantity);
  });
  service.get(Lives).giftSent.subscribe(({ room, person, gift, invented }) => {
    if (!invented) return;
    collections.invent(person.id, 'sent', gift.id, gift.quantity);
    collections.invent(room.host.id, 'received', gift.id, gift.quantity);
  });
  service.onAccountDeletion((personId) => collections.remove(personId));
  service.persistRecords('gift counts', collections.real);
}

/** How many of each gift a user has sent and received. */
export class GiftCollections {
  readonly real = new Records<number>();
  /** Gifts of simulated users. They aren't saved. */
  private readonly invented = new Map<string, number>();

  count(personId: string, direction: Direction, giftId: string): number {
    const name = nameOf(personId, direction, giftId);
    return (this.real.get(name) ?? 0) + (this.invented.get(name) ?? 0);
  }

  add(personId: string, direction: Direction, giftId: string, quantity: number): void {
    count(this.real, nameOf(personId, direction, giftId), quantity);
  }

  invent(personId: string, direction: Direction, giftId: string, quantity: number): void {
    count(this.invented, nameOf(personId, direction, giftId), quantity);
  }

  remove(personId: string): void {
    this.real.deleteAllOf(personId);
  }
}

function nameOf(personId: string, direction: Direction, giftId: string): string {
  return `${personId} ${direction} ${giftId}`;
}

function count(counts: Map<string, number>, name: string, quantity: number): void {
  counts.set(name, (counts.get(name) ?? 0) + quantity);
}
