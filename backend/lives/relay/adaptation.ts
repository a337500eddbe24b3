import type { Source, Viewer } from './stream.ts';

/** Gives each viewer the largest layer of the video that the connection carries. Called regularly. */
export function adapt(source: Source, viewers: Iterable<Viewer>, now = performance.now()): void {
  const all = source.layers ?? [];
  const running = all.filter((layer, index) => !layer.hasStopped(now, index === 0));
  const layers = running.length > 0 ? running : all.slice(0, 1);
  for (const viewer of viewers) {
    const { video } = viewer;
    if (!video) continue;
    const { downlink } = video;
    const { level } = downlink;
    downlink.measure(now, source.minBitrate);
    downlink.choose(layers, now);
    // The old layer continues until the new one's key frame, unless the connection is too slow for it.
    if (downlink.level < level) video.stop();
    // The level stays while the host sends fewer layers, so that viewers return to the large one at once.
    const hasChanged = video.select(downlink.level > 0, layers[Math.min(downlink.level, layers.length) - 1]);
    if (hasChanged || (video.isDamaged && downlink.isClean)) {
      video.isDamaged = false;
      source.requestKeyFrame(viewer);
    }
    source.limitBitrate?.(downlink.capacity);
  }
}
