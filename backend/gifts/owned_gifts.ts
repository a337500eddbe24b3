import { ApiError } from '../http/router.ts';
import { sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import { allGifts } from './gift_catalog.ts';

/** Gifts in users' collections, which are given without paying, for example festival rewards. */
export class OwnedGifts {
  private readonly byPerson = new Map<string, Map<string, number>>();

  constructor(service: Service) {
    for (const [id, quantity] of Object.entries({ spark: 12, rose: 4, heart: 1 })) this.add(sampleId(0), id, quantity);
    service.router.on('GET', '/wallet/inventory', ({ person }) => ({ gifts: this.of(person.id) }));
    service.keep('owned gifts', {
      read: () => [...this.byPerson].map(([personId, owned]) => [personId, [...owned]] as const),
      restore: (kept: [string, [string, number][]][]) => {
        this.byPerson.clear();
        for (const [personId, owned] of kept) this.byPerson.set(personId, new Map(owned));
      },
    });
    service.onDeparture((personId) => {
      this.byPerson.delete(personId);
      return undefined;
    });
  }

  add(personId: string, giftId: string, quantity: number): void {
    const owned = this.byPerson.get(personId) ?? new Map<string, number>();
    owned.set(giftId, (owned.get(giftId) ?? 0) + quantity);
    this.byPerson.set(personId, owned);
  }

  has(personId: string, giftId: string, quantity = 1): boolean {
    return (this.byPerson.get(personId)?.get(giftId) ?? 0) >= quantity;
  }

  take(personId: string, giftId: string, quantity: number): void {
    if (!this.has(personId, giftId, quantity)) {
      throw new ApiError(409, 'INSUFFICIENT_GIFT_INVENTORY', 'Você não tem presentes suficientes deste tipo.');
    }
    this.add(personId, giftId, -quantity);
  }

  /** In the catalog's order. */
  private of(personId: string) {
    const owned = this.byPerson.get(personId);
    return allGifts.flatMap((gift) => {
      const quantity = owned?.get(gift.id) ?? 0;
      return quantity > 0 ? [{ gift: { ...gift, enabled: true }, quantity }] : [];
    });
  }
}
