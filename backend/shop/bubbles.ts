import { sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import { setUpCosmeticShop } from './cosmetic_shop.ts';
import { Wardrobe } from './wardrobe.ts';

const catalog = [
  { id: 'golden-dragon', name: 'Dragão dourado', price: '4800', durationDays: 30 },
  { id: 'halloween-simple', name: 'Halloween', price: '900', durationDays: 30 },
  { id: 'halloween-premium', name: 'Halloween encantado', price: '2600', durationDays: 30 },
];

export const bubbles = new Wardrobe('bubbles', catalog);

/** Chat bubbles in lives, and the shop for them. */
export function setUpChatBubbles(service: Service): void {
  const { clock, people } = service;
  const ana = people.get(sampleId(0));
  bubbles.give(clock, ana, 'golden-dragon', 30);
  bubbles.give(clock, ana, 'halloween-simple', null);
  for (const [index, id] of Object.entries({ 4: 'golden-dragon', 9: 'halloween-premium', 14: 'halloween-simple' })) {
    const person = people.get(sampleId(Number(index)));
    bubbles.give(clock, person, id, null);
    bubbles.wear(clock, person, id);
  }
  setUpCosmeticShop(service, '/bubbles', catalog, bubbles);
}
