import type { Service } from '../service.ts';
import { ownCard } from './card_editing.ts';
import { liveCards } from './card_in_lives.ts';
import { badgeFiles } from './event_badges.ts';
import { giftCollections } from './gift_collections.ts';
import { likers } from './likers.ts';
import { sampleCards } from './sample_cards.ts';

/** What others learn of a person. */
export function setUpProfiles(service: Service): void {
  giftCollections(service);
  likers(service);
  sampleCards(service);
  liveCards(service);
  badgeFiles(service);
  ownCard(service);
}
