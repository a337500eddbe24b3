import { frameArt } from './frame_art.ts';
import { sampleId } from './sample_people.ts';
import type { Service } from './service.ts';

const frame = (id: string, name: string, source: string) => ({
  id,
  name,
  source,
  imageUrl: `/media/frames/${id}.svg`,
  animated: false,
  enabled: true,
  expiresAt: null,
});

const goldCrown = frame('gold-crown', 'Coroa de ouro', 'rank');
const sakura = frame('sakura', 'Jardim de cerejeiras', 'shop');
const constellation = frame('constellation', 'Constelação', 'task');

/** Some sample people wear a frame, so that there are some to be seen. */
const worn = new Map(
  Object.entries({ 0: constellation, 2: sakura, 4: goldCrown, 6: sakura, 11: constellation, 16: goldCrown }).map(
    ([index, frame]) => [sampleId(Number(index)), frame],
  ),
);

export function frameOf(personId: string) {
  return worn.get(personId) ?? null;
}

export function avatarFrames({ router, media }: Service): void {
  router.on('GET', '/users/frames', ({ query }) => {
    const ids = (query.get('ids') ?? '').split(',').slice(0, 50);
    return { frames: Object.fromEntries(ids.flatMap((id) => (frameOf(id) ? [[id, frameOf(id)]] : []))) };
  });
  media.on('/media/frames/:id.svg', ({ id }) =>
    Object.hasOwn(frameArt, id!) ? { type: 'image/svg+xml', body: frameArt[id!]!() } : undefined,
  );
}
