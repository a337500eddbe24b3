import { ApiError, type Call } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';
import { bubbles } from '../shop/bubbles.ts';
import { entrances } from '../shop/entrances.ts';
import { ShownItems } from '../shop/shown_items.ts';
import { memberFrame, memberFrames, wearMemberFrame } from '../svip/membership.ts';
import { Achievements } from './achievements.ts';
import { frames } from './frame_catalog.ts';
import { defaultFrame, frameWardrobe } from './worn_frames.ts';

/** The frames page: viewing, buying, claiming and wearing frames. */
export function setUpFrameCollection(service: Service): void {
  const { router, clock, people, wallets } = service;
  const achievements = service.get(Achievements);
  const shown = new ShownItems();

  const ownershipOf = (person: Person, id: string) =>
    id === defaultFrame ? { expiresAt: null } : frameWardrobe.ownership(clock, person, id);

  const view = ({ person, session }: Call) => {
    // After a lost response, the app takes an owned frame as bought. Until that is saved, a restart could undo it.
    service.persistedState.requireSaved();
    const progress = achievements.progressOf(person.id);
    const worn = memberFrame(person)?.id ?? frameWardrobe.wornBy(person)?.id ?? defaultFrame;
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
    shown.record(session, items);
    const ofMembership = memberFrames(person, clock.now()).map((frame) => ({ ...frame, equipped: frame.id === worn }));
    return {
      items: [...ofMembership, ...items],
      balance: `${wallets.diamonds.balance(person.id)}`,
      progress,
      serverTime: clock.iso(),
    };
  };

  router.on('GET', '/frames', view);

  router.on('POST', '/frames/:id/equip', (call) => {
    const { person, params } = call;
    const id = params.id!;
    if (!wearMemberFrame(person, id)) {
      frameWardrobe.wear(clock, person, id === defaultFrame ? null : id);
      wearMemberFrame(person, null);
    }
    people.looksChanged.emit(person);
    return view(call);
  });

  router.on('POST', '/frames/:id/purchase', async (call) => {
    const { person, params, body } = call;
    await service.runPaidOnce(person.id, body.requestKey, ['buy frame', params.id], () => buy(call));
    return view(call);
  });

  function buy({ person, session, params, body }: Call): void {
    const id = params.id!;
    const { expectedPrice, expectedDurationDays } = body;
    const { name, source, enabled, price, durationDays } = frameWardrobe.find(id);
    if (source !== 'shop' || !enabled) {
      throw new ApiError(409, 'FRAME_NOT_SOLD', 'Esta moldura não está à venda.');
    }
    const ownership = ownershipOf(person, id);
    if (ownership?.expiresAt === null) {
      throw new ApiError(409, 'FRAME_OWNED', 'Esta moldura já é sua para sempre.');
    }
    if (`${expectedPrice}` !== price || expectedDurationDays !== durationDays) {
      throw new ApiError(409, 'FRAME_OFFER_CHANGED', 'A oferta desta moldura mudou. Confira antes de continuar.');
    }
    if (shown.isOutdated(session, id, ownership)) {
      throw new ApiError(409, 'FRAME_OFFER_CHANGED', 'Você acabou de adquirir esta moldura em outro dispositivo.');
    }
    if (price !== '0') wallets.diamonds.change(person.id, -BigInt(price), phrase('Moldura: {0}', phrase(name)));
    frameWardrobe.give(clock, person, id, durationDays);
  }

  router.on('POST', '/frames/:id/claim', async (call) => {
    const { person, params, body } = call;
    await service.runPaidOnce(person.id, body.requestKey, ['claim frame', params.id], () => {
      const frame = frameWardrobe.find(params.id);
      if (ownershipOf(person, frame.id)) return;
      if (!achievements.reaches(achievements.progressOf(person.id), frame)) {
        throw new ApiError(409, 'FRAME_NOT_EARNED', 'Você ainda não conquistou esta moldura.');
      }
      frameWardrobe.give(clock, person, frame.id, null);
    });
    return view(call);
  });

  clock.every(5_000, () => {
    for (const person of people.all()) {
      const ended = [frameWardrobe, bubbles, entrances].filter((wardrobe) => wardrobe.takeOffEnded(clock, person));
      if (ended.length > 0) people.looksChanged.emit(person);
    }
  });
}
