import { ApiError } from '../http/router.ts';
import { sampleId } from '../people/sample_people.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { allGifts } from './gift_catalog.ts';

/** Gifts in users' collections, which are given without paying, for example festival rewards. */
export class OwnedGifts {
  /** Quantities by user and gift. */
  private readonly byPerson = new Records<Record<string, number>>();

  constructor(service: Service) {
    for (const [id, quantity] of Object.entries({ spark: 12, rose: 4, heart: 1 })) this.add(sampleId(0), id, quantity);
    service.router.on('GET', '/wallet/inventory', ({ person }) => ({ gifts: this.of(person.id) }));
    service.persistRecords('owned gifts', this.byPerson);
    service.onAccountDeletion((personId) => this.byPerson.delete(personId));
  }

  add(personId: string, giftId: string, quantity: number): void {
    const owned = this.byPerson.get(personId) ?? {};
    this.byPerson.set(personId, { ...owned, [giftId]: (owned[giftId] ?? 0) + quantity });
  }

  has(personId: string, giftId: string, quantity = 1): boolean {
    return (this.byPerson.get(personId)?.[giftId] ?? 0) >= quantity;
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
      const quantity = owned?.[gift.id] ?? 0;
      return quantity > 0 ? [{ gift: { ...gift, enabled: true }, quantity }] : [];
    });
  }
}
