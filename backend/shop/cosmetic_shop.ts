import { ApiError, type Call } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import type { Service } from '../service.ts';
import { ShownItems } from './shown_items.ts';
import type { Wardrobe } from './wardrobe.ts';

interface Goods {
  id: string;
  name: string;
  /** In diamonds. */
  price: string;
  /** Null means permanent. */
  durationDays: number | null;
}

/**
 * A shop for one kind of items, such as chat bubbles. Users can buy and wear them. Each response contains the whole
 * list.
 */
export function setUpCosmeticShop<T extends Goods>(
  service: Service,
  path: string,
  catalog: readonly T[],
  wardrobe: Wardrobe<T>,
): void {
  const { router, clock, people, wallets } = service;
  const shown = new ShownItems();

  const view = ({ person, session }: Call) => {
    // After a lost response, the app takes an owned item as bought. Until that is saved, a restart could undo it.
    service.persistedState.requireSaved();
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
    shown.record(session, items);
    return { items, serverTime: clock.iso() };
  };

  function buy({ person, session, params, body }: Call): void {
    const id = params.id!;
    const { expectedPrice, expectedDurationDays } = body;
    const { price, durationDays } = wardrobe.find(id);
    const ownership = wardrobe.ownership(clock, person, id);
    if (ownership && (ownership.expiresAt === null || price === '0')) {
      throw new ApiError(409, 'ITEM_OWNED', 'Este item já é seu.');
    }
    if (`${expectedPrice}` !== price || expectedDurationDays !== durationDays) {
      throw new ApiError(409, 'ITEM_OFFER_CHANGED', 'A oferta deste item mudou. Confira antes de continuar.');
    }
    if (shown.isOutdated(session, id, ownership)) {
      throw new ApiError(409, 'ITEM_OFFER_CHANGED', 'Você acabou de adquirir este item em outro dispositivo.');
    }
    const { name } = catalog.find((item) => item.id === id)!;
    if (price !== '0') wallets.diamonds.change(person.id, -BigInt(price), phrase('Loja: {0}', phrase(name)));
    wardrobe.give(clock, person, id, durationDays);
  }

  router.on('GET', path, view);
  router.on('POST', `${path}/:id/purchase`, async (call) => {
    const { person, params, body } = call;
    await service.runPaidOnce(person.id, body.requestKey, ['buy', path, params.id], () => buy(call));
    return view(call);
  });
  router.on('PUT', `${path}/equipment`, (call) => {
    const { person, body } = call;
    wardrobe.wear(clock, person, body.id ?? null);
    people.looksChanged.emit(person);
    return view(call);
  });
}
