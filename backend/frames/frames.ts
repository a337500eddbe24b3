import type { Person } from '../people.ts';
import { sampleId } from '../sample_people.ts';
import type { Service } from '../service.ts';
import { memberFrame, memberView } from '../svip/membership.ts';
import { bubbles, chatBubbles } from './bubbles.ts';
import { frames } from './frame_catalog.ts';
import { serveFrameFiles } from './frame_files.ts';
import { Wardrobe } from './wardrobe.ts';

/** What everybody owns from the beginning. */
export const firstFrame = 'essential';

export const frameWardrobe = new Wardrobe('frames', frames);

/** Some sample people wear a frame, so that there are some to be seen. */
const worn = {
  0: 'constellation',
  2: 'sakura',
  4: 'gold-crown',
  6: 'lion',
  7: 'on-air',
  9: 'dragon',
  11: 'kind-heart',
  13: 'phoenix',
  16: 'royal-legend',
};

/** What the first sample person can choose from. */
const ownedByAna = ['first-light', 'kind-heart', 'sakura', 'dragon'];

/**
 * What somebody is seen with: their frame, their membership and their chat bubble. Whoever has taken something off is told
 * so: a missing part would mean that nothing is said about it.
 */
export function frameOf(person: Person) {
  if (!person.wardrobe && !person.svip) return null;
  const frame = memberFrame(person) ?? frameWardrobe.wornBy(person) ?? frameWardrobe.find(firstFrame);
  const bubble = bubbles.wornBy(person);
  const chatBubble = bubble
    ? { id: bubble.id, permanent: bubble.expiresAt === null, expiresAt: bubble.expiresAt }
    : null;
  return { ...frame, svip: memberView(person), chatBubble };
}

export function avatarFrames(service: Service): void {
  const { router, media, clock, people } = service;
  for (const [index, id] of Object.entries(worn)) {
    const person = people.get(sampleId(Number(index)));
    frameWardrobe.give(clock, person, id, null);
    frameWardrobe.wear(clock, person, id);
  }
  for (const id of ownedByAna)
    frameWardrobe.give(clock, people.get(sampleId(0)), id, frameWardrobe.find(id).durationDays);

  router.on('GET', '/users/frames', ({ query }) => {
    const ids = (query.get('ids') ?? '').split(',').slice(0, 50);
    const decorations = ids.map((id) => {
      const person = people.find(id);
      return [id, person ? frameOf(person) : null] as const;
    });
    return { frames: Object.fromEntries(decorations) };
  });
  serveFrameFiles(media);
  chatBubbles(service);
}
