import { maxOutfitsPerRequest } from '../../contract/request_limits.ts';
import type { Person } from '../people/people.ts';
import { sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import { bubbles, setUpChatBubbles } from '../shop/bubbles.ts';
import { setUpCosmeticShop } from '../shop/cosmetic_shop.ts';
import { entranceCatalog, entrances } from '../shop/entrances.ts';
import { Wardrobe } from '../shop/wardrobe.ts';
import { memberFrame, memberView } from '../svip/membership.ts';
import { frames } from './frame_catalog.ts';
import { serveFrameFiles } from './frame_files.ts';

/** Every user owns this frame. */
export const defaultFrame = 'essential';

export const frameWardrobe = new Wardrobe('frames', frames);

/** Which sample person wears which frame, by number. Every frame is worn by one of them. */
const worn = {
  0: 'constellation',
  2: 'sakura',
  4: 'gold-crown',
  6: 'lion',
  7: 'on-air',
  9: 'dragon',
  11: 'kind-heart',
  12: 'spotlight',
  13: 'phoenix',
  16: 'royal-legend',
  17: 'aurora',
  19: 'silver-wings',
  21: 'first-light',
  22: 'donor-jewel',
  24: 'rank-four',
  25: 'ocean',
  27: 'generous-soul',
  28: 'donor-tycoon',
  29: 'bronze-laurel',
  30: 'donor-magnate',
  31: 'patron',
  32: 'rank-five',
  33: 'donor-vault',
  34: 'donor-emperor',
};

/** Further frames that Ana owns. */
const ownedByAna = ['first-light', 'kind-heart', 'sakura', 'dragon', 'bronze-laurel'];

/**
 * What a user wears: frame, membership and chat bubble. Parts that were taken off are sent as null, because clients
 * keep what is missing.
 */
export function frameOf(person: Person) {
  const frame = memberFrame(person) ?? frameWardrobe.wornBy(person) ?? frameWardrobe.find(defaultFrame);
  const bubble = bubbles.wornBy(person);
  const chatBubble = bubble
    ? { id: bubble.id, permanent: bubble.expiresAt === null, expiresAt: bubble.expiresAt }
    : null;
  return { ...frame, svip: memberView(person), chatBubble };
}

export function setUpWornItems(service: Service): void {
  const { router, media, clock, people } = service;
  for (const [index, id] of Object.entries(worn)) {
    const person = people.get(sampleId(Number(index)));
    frameWardrobe.give(clock, person, id, null);
    frameWardrobe.wear(clock, person, id);
  }
  for (const id of ownedByAna)
    frameWardrobe.give(clock, people.get(sampleId(0)), id, frameWardrobe.find(id).durationDays);

  router.on('GET', '/users/frames', ({ query }) => {
    const ids = (query.get('ids') ?? '').split(',').slice(0, maxOutfitsPerRequest);
    const decorations = ids.map((id) => {
      const person = people.find(id);
      return [id, person ? frameOf(person) : null] as const;
    });
    return { frames: Object.fromEntries(decorations) };
  });
  serveFrameFiles(media);
  setUpChatBubbles(service);
  setUpCosmeticShop(service, '/entries', entranceCatalog, entrances);
}
