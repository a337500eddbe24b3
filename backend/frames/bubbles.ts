import type { Person } from '../people.ts';
import { sampleId } from '../sample_people.ts';
import type { Service } from '../service.ts';
import { Wardrobe } from './wardrobe.ts';

const catalog = [
  { id: 'golden-dragon', name: 'Dragão dourado', price: '4800', durationDays: 30 },
  { id: 'halloween-simple', name: 'Halloween', price: '900', durationDays: 30 },
  { id: 'halloween-premium', name: 'Halloween encantado', price: '2600', durationDays: 30 },
];

export const bubbles = new Wardrobe('bubbles', catalog);

/** The bubbles around what people say in a live. */
export function chatBubbles({ router, clock, people }: Service): void {
  const ana = people.get(sampleId(0));
  bubbles.give(clock, ana, 'golden-dragon', 30);
  bubbles.give(clock, ana, 'halloween-simple', null);
  for (const [index, id] of Object.entries({ 4: 'golden-dragon', 9: 'halloween-premium', 14: 'halloween-simple' })) {
    const person = people.get(sampleId(Number(index)));
    bubbles.give(clock, person, id, null);
    bubbles.wear(clock, person, id);
  }

  const view = (person: Person) => ({
    items: catalog.map((bubble) => {
      const ownership = bubbles.ownership(clock, person, bubble.id);
      return {
        ...bubble,
        enabled: true,
        owned: ownership !== undefined,
        equipped: ownership !== undefined && bubbles.wornBy(person)?.id === bubble.id,
        permanent: ownership?.expiresAt === null,
        expiresAt: ownership?.expiresAt ?? null,
      };
    }),
    serverTime: clock.iso(),
  });

  router.on('GET', '/bubbles', ({ person }) => view(person));
  router.on('PUT', '/bubbles/equipment', ({ person, body }) => {
    bubbles.wear(clock, person, body.id ?? null);
    people.looksChanged(person);
    return view(person);
  });
}
