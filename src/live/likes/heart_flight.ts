/** Where a heart is. Distances are those of its centre, in pixels from the bottom and the end edge of the free picture. */
export interface HeartPose {
  fromEnd: number;
  fromBottom: number;
  size: number;
  /** In radians, towards the end edge. */
  tilt: number;
  opacity: number;
}

export interface HeartArea {
  width: number;
  height: number;
  /** What the like button takes away at the end edge. */
  endInset: number;
}

const turn = 2 * Math.PI;

function clamp(value: number, least: number, most: number): number {
  return Math.max(least, Math.min(most, value));
}

/** Comes quickly and goes softly; without motion it is simply there. */
export function heartOpacity(progress: number, isStill: boolean): number {
  return isStill ? 1 : Math.min(1, 6 * progress) * (1 - progress ** 3);
}

/** From nothing to its size, and a little beyond for a moment. */
function pop(progress: number): number {
  const left = 1 - clamp(progress, 0, 1);
  return 1 - left ** 3 * 2.6 + left ** 2 * 1.6;
}

/** A heart of the room: those of a batch rise side by side, each a little higher than the one before. */
export function roomHeart(index: number, progress: number, area: HeartArea, isStill: boolean): HeartPose {
  const { width, height, endInset } = area;
  const size = Math.min(33, height - 16);
  const ahead = Math.min(9 * index, Math.max(0, height - size - 16));
  const rise = Math.min(105, Math.max(0, height - size - ahead - 16));
  const swing = turn * (progress + 0.3 * index);
  const sway = isStill ? 0 : 4 * Math.sin(swing);
  // They move as one but appear one after the other.
  const grown = isStill ? 1 : pop(7 * (progress - 0.05 * index));
  return {
    fromEnd: clamp(endInset + 24 * index - sway, 0, Math.max(0, width - size)) + size / 2,
    fromBottom: 8 + size / 2 + (isStill ? 0 : ahead + progress * rise),
    size: size * grown,
    tilt: isStill ? 0 : 0.16 * Math.cos(swing),
    opacity: heartOpacity(progress, isStill),
  };
}

/** Spreads numbers that follow each other evenly over 0 to 1, so that no two hearts in a row look alike. */
function spread(number: number, seed: number): number {
  return (number * 0.618_034 + seed) % 1;
}

export function ownHeartLife(number: number): number {
  return 1500 + 600 * spread(number, 0.2);
}

/** One's own heart pops out of the like button and wanders up, each on a way of its own. */
export function ownHeart(number: number, progress: number, { height }: HeartArea): HeartPose {
  const size = 25 + 10 * spread(number, 0.5);
  const way = 1 - (1 - progress) ** 1.7;
  const rise = Math.max(0, Math.min(270, height - 60)) * (0.72 + 0.28 * spread(number, 0.9));
  const swing = turn * (1.15 * progress + spread(number, 0.35));
  const drift = 54 * spread(number, 0) * way + 8 * Math.sin(swing) * way;
  return {
    fromEnd: Math.max(size / 2, 24 + drift),
    fromBottom: 24 + way * rise,
    size: size * pop(7 * progress),
    tilt: 0.5 * (spread(number, 0.7) - 0.5) + 0.14 * Math.cos(swing),
    opacity: 1 - clamp((progress - 0.55) / 0.45, 0, 1) ** 1.6,
  };
}
