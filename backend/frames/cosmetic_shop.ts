import { ApiError } from '../http.ts';
import type { Person } from '../people.ts';
import type { Service } from '../service.ts';
import type { Wardrobe } from './wardrobe.ts';

interface Goods {
  id: string;
  name: string;
  /** In diamonds. */
  price: string;
  /** Null for ever. */
  durationDays: number | null;
}

/** Sells one kind of looks under a path, and lets people wear what they own of it. Every answer is the whole list. */
export function cosmeticShop<T extends Goods>(
  service: Service,
  path: string,
  catalog: readonly T[],
  wardrobe: Wardrobe<T>,
): void {
  const { router, clock, people, wallets, kept } = service;

  const view = (person: Person) => {
    const worn = wardrobe.wornBy(person)?.id;
    const items = catalog.map((item) => {
      const ownership = wardrobe.ownership(clock, person, item.id);
      return {
        ...item,
        enabled: true,
        owned: ownership !== undefined,
        equipped: ownership !== undefined && worn === item.id,
        permanent: ownership?.expiresAt === null,
        expiresAt: ownership?.expiresAt ?? null,
      };
    });
    return { items, serverTime: clock.iso() };
  };

  function buy(person: Person, id: string, { expectedPrice, expectedDurationDays }: Record<string, unknown>): void {
    const { name, price, durationDays } = wardrobe.find(id);
    const ownership = wardrobe.ownership(clock, person, id);
    if (ownership && (ownership.expiresAt === null || price === '0')) {
      throw new ApiError(409, 'ITEM_OWNED', 'Este item já é seu.');
    }
    if (`${expectedPrice}` !== price || expectedDurationDays !== durationDays) {
      throw new ApiError(409, 'ITEM_OFFER_CHANGED', 'A oferta deste item mudou. Confira antes de continuar.');
    }
    if (price !== '0') wallets.diamonds.change(person.id, -BigInt(price), `Loja: ${name}`);
    wardrobe.give(clock, person, id, durationDays);
  }

  router.on('GET', path, ({ person }) => view(person));
  router.on('POST', `${path}/:id/purchase`, async ({ person, params, body }) => {
    await service.once(person.id, body.requestKey, () => buy(person, params.id!, body));
    kept.saveNow();
    return view(person);
  });
  router.on('PUT', `${path}/equipment`, ({ person, body }) => {
    wardrobe.wear(clock, person, body.id ?? null);
    people.looksChanged(person);
    return view(person);
  });
}
