import { sampleId } from '../sample_people.ts';
import type { Service } from '../service.ts';
import { frames } from './frame_catalog.ts';
import { serveFrameFiles } from './frame_files.ts';

/** Some sample people wear a frame, so that there are some to be seen. */
const worn = new Map(
  Object.entries({
    0: 'constellation',
    2: 'sakura',
    4: 'gold-crown',
    6: 'lion',
    7: 'on-air',
    9: 'dragon',
    11: 'kind-heart',
    13: 'phoenix',
    16: 'royal-legend',
  }).map(([index, id]) => [sampleId(Number(index)), frames.find((frame) => frame.id === id)!]),
);

export function frameOf(personId: string) {
  return worn.get(personId) ?? null;
}

export function avatarFrames({ router, media }: Service): void {
  router.on('GET', '/users/frames', ({ query }) => {
    const ids = (query.get('ids') ?? '').split(',').slice(0, 50);
    return { frames: Object.fromEntries(ids.flatMap((id) => (frameOf(id) ? [[id, frameOf(id)]] : []))) };
  });
  serveFrameFiles(media);
}
