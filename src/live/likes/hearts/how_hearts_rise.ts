import type { SpritePose } from './sprite_stage.ts';

/** The uncovered part of the picture. Positions are relative to its lower end corner, so x is negative inside it. */
export interface HeartArea {
  width: number;
  height: number;
  /** The width that the like button takes at the end edge. */
  endInset: number;
}

export const riseTime = 1_800;
export const burstTime = 3_000;

const turn = 2 * Math.PI;

function clamp(value: number, min: number, max: number): number {
  return Math.max(min, Math.min(max, value));
}

/** An easing from 0 to 1 that overshoots slightly. */
function pop(progress: number): number {
  const left = 1 - clamp(progress, 0, 1);
  return 1 - left ** 3 * 2.6 + left ** 2 * 1.6;
}

/** Fades in quickly and out slowly. */
export function heartOpacity(progress: number): number {
  return Math.min(1, 6 * progress) * (1 - progress ** 3);
}

export function roomHeartSize({ height }: HeartArea): number {
  return Math.min(33, height - 16);
}

/** The hearts of a batch rise side by side, each slightly higher than the one before. */
export function roomHeartPose(index: number, progress: number, area: HeartArea): SpritePose {
  const { width, height, endInset } = area;
  const size = roomHeartSize(area);
  const ahead = Math.min(9 * index, Math.max(0, height - size - 16));
  const rise = Math.min(105, Math.max(0, height - size - ahead - 16));
  const swing = turn * (progress + 0.3 * index);
  return {
    x: -size / 2 - clamp(endInset + 24 * index - 4 * Math.sin(swing), 0, Math.max(0, width - size)),
    y: -size / 2 - 8 - ahead - progress * rise,
    // They move together but appear one after the other.
    scale: pop(7 * (progress - 0.05 * index)),
    turn: 0.16 * Math.cos(swing),
    opacity: heartOpacity(progress),
  };
}

/** The fixed position of a heart with reduced motion. */
export function stillHeartPose(index: number, area: HeartArea): SpritePose {
  const size = roomHeartSize(area);
  const fromEnd = clamp(area.endInset + 24 * index, 0, Math.max(0, area.width - size));
  return { x: -size / 2 - fromEnd, y: -size / 2 - 8, scale: 1, turn: 0, opacity: 1 };
}

/** Distributes consecutive numbers evenly over 0 to 1 (golden ratio), so that hearts in a row look different. */
export function spread(number: number, seed = 0): number {
  return (number * 0.618_034 + seed) % 1;
}

/** The maximum size in pixels; each heart has its own. */
export const ownHeartSize = 35;

interface OwnHeart {
  duration: number;
  poseAt(progress: number): SpritePose;
}

/** The user's own heart: it starts at the like button and rises on a path that depends on its number. */
export function ownHeart(number: number, { height }: HeartArea): OwnHeart {
  const scale = 0.72 + 0.28 * spread(number, 0.5);
  const rise = clamp(height - 60, 0, 270) * (0.72 + 0.28 * spread(number, 0.9));
  return {
    duration: 1500 + 600 * spread(number, 0.2),
    poseAt(progress) {
      const way = 1 - (1 - progress) ** 1.7;
      const swing = turn * (1.15 * progress + spread(number, 0.35));
      return {
        x: -Math.max(ownHeartSize / 2, 24 + way * (54 * spread(number) + 8 * Math.sin(swing))),
        y: -24 - way * rise,
        scale: scale * pop(7 * progress),
        turn: 0.5 * (spread(number, 0.7) - 0.5) + 0.14 * Math.cos(swing),
        opacity: 1 - clamp((progress - 0.55) / 0.45, 0, 1) ** 1.6,
      };
    },
  };
}
