import type { Service } from '../service.ts';
import { setUpCardEditing } from './card_editing.ts';
import { setUpCardsInLives } from './card_in_lives.ts';
import { serveBadgeFiles } from './event_badges.ts';
import { setUpGiftCollections } from './gift_collections.ts';
import { setUpLikers } from './likers.ts';
import { createSampleCards } from './sample_cards.ts';

/** Sets up profile cards, gift collections and badges. */
export function setUpProfiles(service: Service): void {
  setUpGiftCollections(service);
  setUpLikers(service);
  createSampleCards(service);
  setUpCardsInLives(service);
  serveBadgeFiles(service);
  setUpCardEditing(service);
}
