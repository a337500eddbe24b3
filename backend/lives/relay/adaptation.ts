import type { Layer } from './layer.ts';
import type { Source, Viewer } from './relay.ts';

/** A larger layer has stopped when another one is so much newer. Browsers drop it while the host's upload is slow. */
const longestDelay = 700;

/** Gives each viewer the largest layer of the video that the connection carries. Called regularly. */
export function adapt(source: Source, viewers: Iterable<Viewer>, now = performance.now()): void {
  const layers = running(source.layers ?? []);
  for (const viewer of viewers) {
    const { video } = viewer;
    if (!video) continue;
    const { downlink } = video;
    const { level } = downlink;
    downlink.measure(now, source.lowestBitrate);
    downlink.choose(layers, now);
    // The old layer continues until the new one's key frame, unless the connection is too slow for it.
    if (downlink.level < level) video.stop();
    const hasChanged = video.select(downlink.level > 0, layers[downlink.level - 1]);
    if (hasChanged || (video.isDamaged && downlink.isClean)) {
      video.isDamaged = false;
      source.requestKeyFrame(viewer);
    }
    source.limitBitrate?.(downlink.capacity);
  }
}

function running(layers: readonly Layer[]): readonly Layer[] {
  const latest = Math.max(...layers.map(({ arrivedAt }) => arrivedAt));
  return layers.filter(({ arrivedAt }, index) => index === 0 || latest - arrivedAt < longestDelay);
}
