import type { Service } from '../service.ts';
import { ownCard } from './card_editing.ts';
import { liveCards } from './card_in_lives.ts';
import { badgeFiles } from './event_badges.ts';
import { giftCollections } from './gift_collections.ts';
import { likers } from './likers.ts';
import { sampleCards } from './sample_cards.ts';

/** Sets up profile cards, gift collections and badges. */
export function setUpProfiles(service: Service): void {
  giftCollections(service);
  likers(service);
  sampleCards(service);
  liveCards(service);
  badgeFiles(service);
  ownCard(service);
}
