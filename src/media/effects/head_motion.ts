import type { HeadPose } from './head_pose.ts';

const keys = ['x', 'y', 'size', 'roll', 'yaw', 'pitch'] as const;
const lengths: ReadonlySet<string> = new Set(['x', 'y', 'size']);

/** In seconds, like all times here. Movements are predicted for no longer than this. */
const foresight = 0.2;
/** A lost head is usually found again within this time. */
const patience = 0.3;
/** On a busy device, the next detection may take this long. */
const maxDetectionGap = 1;
const fade = 0.15;
/** In radians. The model only guesses heads that are turned further. */
const maxYaw = 0.95;

/**
 * Estimates the position of the head for every frame. The face is detected in about every third frame; in between, the
 * movement is extrapolated. Tiny movements are smoothed, or a crown would tremble on a resting head.
 */
export class HeadMotion {
  private seen: HeadPose | undefined;
  private seenAt = 0;
  private readonly speed = { x: 0, y: 0, size: 0, roll: 0, yaw: 0, pitch: 0 };
  private isThere = false;
  private strength = 0;
  private shownAt = 0;

  /** Takes the result of a detection at `time`, in seconds. `pose` is undefined when no face was found. */
  see(pose: HeadPose | undefined, time: number): void {
    const { seen, speed } = this;
    if (!pose) {
      if (time - this.seenAt > patience) this.isThere = false;
      return;
    }
    this.isThere = true;
    const passed = time - this.seenAt;
    const next = { ...pose };
    // A different head, or one that was away, starts without a speed.
    const isKnown = seen && passed > 0 && passed < maxDetectionGap && Math.abs(pose.x - seen.x) < 3 * pose.size;
    for (const key of keys) {
      if (!isKnown) {
        speed[key] = 0;
        continue;
      }
      const foreseen = seen[key] + speed[key] * passed;
      // Relative to the head's size for lengths, in radians for angles. Small differences are mostly noise.
      const error = Math.abs(pose[key] - foreseen) / (lengths.has(key) ? pose.size : 1);
      next[key] = foreseen + (pose[key] - foreseen) * Math.min(1, 0.05 + error * 10);
      speed[key] = (next[key] - seen[key]) / passed;
    }
    this.seen = next;
    this.seenAt = time;
  }

  /** The pose to draw and its opacity, which fades while the position is uncertain. */
  at(time: number): { pose: HeadPose; strength: number } | undefined {
    const { seen, speed } = this;
    const isSure = seen && this.isThere && time - this.seenAt < maxDetectionGap && Math.abs(seen.yaw) < maxYaw;
    const step = Math.max(0, time - this.shownAt) / fade;
    this.shownAt = time;
    this.strength = Math.min(1, Math.max(0, this.strength + (isSure ? step : -step)));
    if (!seen || this.strength === 0) return undefined;
    const ahead = Math.min(Math.max(0, time - this.seenAt), foresight);
    const pose = { ...seen };
    for (const key of keys) pose[key] += speed[key] * ahead;
    return { pose, strength: this.strength };
  }
}
