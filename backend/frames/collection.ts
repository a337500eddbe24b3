import { ApiError } from '../http.ts';
import type { Person } from '../people.ts';
import type { Service } from '../service.ts';
import { memberFrame, memberFrames, wearMemberFrame } from '../svip/membership.ts';
import { achievementsOf } from './achievements.ts';
import { bubbles } from './bubbles.ts';
import { entrances } from './entrances.ts';
import { frames } from './frame_catalog.ts';
import { firstFrame, frameWardrobe } from './frames.ts';

/** The page on which people see, buy, earn and wear frames. */
export function frameCollection(service: Service): void {
  const { router, clock, people, wallets, kept } = service;
  const achievements = achievementsOf(service);

  const ownershipOf = (person: Person, id: string) =>
    id === firstFrame ? { expiresAt: null } : frameWardrobe.ownership(clock, person, id);

  const view = (person: Person) => {
    const progress = achievements.progressOf(person.id);
    const worn = memberFrame(person)?.id ?? frameWardrobe.wornBy(person)?.id ?? firstFrame;
    const items = frames.map((frame) => {
      const ownership = ownershipOf(person, frame.id);
      return {
        ...frame,
        ...ownership,
        owned: ownership !== undefined,
        equipped: ownership !== undefined && frame.id === worn,
        eligible: ownership !== undefined || achievements.reaches(progress, frame),
      };
    });
    const ofMembership = memberFrames(person, clock.now()).map((frame) => ({ ...frame, equipped: frame.id === worn }));
    return {
      items: [...ofMembership, ...items],
      balance: `${wallets.diamonds.balance(person.id)}`,
      progress,
      serverTime: clock.iso(),
    };
  };

  router.on('GET', '/frames', ({ person }) => view(person));

  router.on('POST', '/frames/:id/equip', ({ person, params }) => {
    const id = params.id!;
    if (!wearMemberFrame(person, id)) {
      frameWardrobe.wear(clock, person, id === firstFrame ? null : id);
      wearMemberFrame(person, null);
    }
    people.looksChanged(person);
    return view(person);
  });

  router.on('POST', '/frames/:id/purchase', async ({ person, params, body }) => {
    await service.once(person.id, body.requestKey, () => buy(person, params.id!, body));
    kept.saveNow();
    return view(person);
  });

  function buy(person: Person, id: string, { expectedPrice, expectedDurationDays }: Record<string, unknown>): void {
    const { name, source, enabled, price, durationDays } = frameWardrobe.find(id);
    if (source !== 'shop' || !enabled) {
      throw new ApiError(409, 'FRAME_NOT_SOLD', 'Esta moldura não está à venda.');
    }
    if (ownershipOf(person, id)?.expiresAt === null) {
      throw new ApiError(409, 'FRAME_OWNED', 'Esta moldura já é sua para sempre.');
    }
    if (`${expectedPrice}` !== price || expectedDurationDays !== durationDays) {
      throw new ApiError(409, 'FRAME_OFFER_CHANGED', 'A oferta desta moldura mudou. Confira antes de continuar.');
    }
    if (price !== '0') wallets.diamonds.change(person.id, -BigInt(price), `Moldura: ${name}`);
    frameWardrobe.give(clock, person, id, durationDays);
  }

  router.on('POST', '/frames/:id/claim', async ({ person, params, body }) => {
    await service.once(person.id, body.requestKey, () => {
      const frame = frameWardrobe.find(params.id);
      if (ownershipOf(person, frame.id)) return;
      if (!achievements.reaches(achievements.progressOf(person.id), frame)) {
        throw new ApiError(409, 'FRAME_NOT_EARNED', 'Você ainda não conquistou esta moldura.');
      }
      frameWardrobe.give(clock, person, frame.id, null);
    });
    kept.saveNow();
    return view(person);
  });

  clock.every(5_000, () => {
    for (const person of people.all()) {
      const ended = [frameWardrobe, bubbles, entrances].filter((wardrobe) => wardrobe.takeOffEnded(clock, person));
      if (ended.length > 0) people.looksChanged(person);
    }
  });
}
