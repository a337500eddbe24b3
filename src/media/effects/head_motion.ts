import type { HeadPose } from './head_pose.ts';

const keys = ['x', 'y', 'size', 'roll', 'yaw', 'pitch'] as const;
const lengths: ReadonlySet<string> = new Set(['x', 'y', 'size']);

/** Nobody knows for longer where a head goes. */
const foresight = 0.2;
/** A head that isn't found any more is mostly there again a moment later. */
const patience = 0.3;
/** On a device that is busy, the next answer takes its time. */
const longestSilence = 1;
const fade = 0.15;
/** From the side the model guesses. */
const farthestTurn = 0.95;

/**
 * Where the head is at each moment. It is looked for in every third picture or so; in between it goes on as it went. What
 * hardly moves is held still, or a crown would tremble on a resting head.
 */
export class HeadMotion {
  private seen: HeadPose | undefined;
  private seenAt = 0;
  private readonly speed = { x: 0, y: 0, size: 0, roll: 0, yaw: 0, pitch: 0 };
  private isThere = false;
  private strength = 0;
  private shownAt = 0;

  /** Seconds, as everywhere here. `pose`: none when no face was found. */
  see(pose: HeadPose | undefined, time: number): void {
    const { seen, speed } = this;
    if (!pose) {
      if (time - this.seenAt > patience) this.isThere = false;
      return;
    }
    this.isThere = true;
    const passed = time - this.seenAt;
    const next = { ...pose };
    // Another person, or one who was away, begins anew.
    const isKnown = seen && passed > 0 && passed < longestSilence && Math.abs(pose.x - seen.x) < 3 * pose.size;
    for (const key of keys) {
      if (!isKnown) {
        speed[key] = 0;
        continue;
      }
      const foreseen = seen[key] + speed[key] * passed;
      // Lengths in the measure of the head, angles in radians: the less it is, the more it is chance.
      const error = Math.abs(pose[key] - foreseen) / (lengths.has(key) ? pose.size : 1);
      next[key] = foreseen + (pose[key] - foreseen) * Math.min(1, 0.05 + error * 10);
      speed[key] = (next[key] - seen[key]) / passed;
    }
    this.seen = next;
    this.seenAt = time;
  }

  /** The pose to draw, and how clearly: it fades where nobody can be sure. */
  at(time: number): { pose: HeadPose; strength: number } | undefined {
    const { seen, speed } = this;
    const isSure = seen && this.isThere && time - this.seenAt < longestSilence && Math.abs(seen.yaw) < farthestTurn;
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
