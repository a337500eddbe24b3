import type { Source, Viewer } from './relay.ts';

/** Viewers of a live who can't follow this get only the sound, so that a slow one doesn't spoil everybody's picture. */
const lowestBitrate = 700_000;

/** Adapts a stream's video to the connections of its viewers. Called regularly. */
export function adapt(source: Source, viewers: Iterable<Viewer>, now = performance.now()): void {
  const lowest = source.lowestBitrate ?? lowestBitrate;
  let bitrate = Number.POSITIVE_INFINITY;
  let isFollowed = false;
  let isAwaited = false;
  for (const viewer of viewers) {
    const { video } = viewer;
    if (!video) continue;
    const { downlink } = video;
    if (video.isPaused && now >= downlink.retryAt) {
      video.isPaused = false;
      source.requestKeyFrame(viewer);
    }
    if (!video.isPaused) downlink.measure(lowest, now);
    if (downlink.isOverloaded) {
      downlink.rest(now);
      video.pause();
    }
    // A retry that fails must not lower the quality for the others.
    if (video.isPaused || (downlink.hasPaused && downlink.capacity < lowest / 2)) {
      isAwaited = true;
      continue;
    }
    if (video.isDamaged && downlink.isClean) {
      video.isDamaged = false;
      source.requestKeyFrame(viewer);
    }
    isFollowed ||= downlink.isProven;
    isAwaited ||= downlink.hasPaused && !downlink.isProven;
    bitrate = Math.min(bitrate, downlink.capacity);
  }
  // If all viewers are paused, the next try can start with a low bitrate.
  source.limitBitrate?.(isAwaited && !isFollowed ? lowest : Math.max(bitrate, lowest));
}
