import { type Pose, type Role, Show, type Size } from '../show/show.ts';
import type { Photographed, Subject } from '../studio/gift.ts';
import { glow, type Light } from '../studio/lights.ts';
import { clamp, ease, seeded, turn } from '../studio/numbers.ts';

/** An animated frame. Every movement is a function of the phase, so that the animation loops. */
export const side = 384;
const middle = side / 2;
/** The radius that moving parts must leave free for the portrait. */
const free = 0.62;

/** Omits the stars of the static picture, because the animation adds moving ones. */
export const calm = (frame: () => Subject): Photographed => ({ subject: () => ({ ...frame(), pose: undefined }) });

export const flare = (color: string) => glow(color, 160, 0.12);

/** `behind` adds moving parts behind the frame. */
export function loop(pictures: Readonly<Record<string, Size>>, seconds: number, behind?: (show: Show) => void): Show {
  const show = new Show(pictures, { width: side, height: side, seconds, rate: 20 });
  show.matte('frame', resting);
  show.matte('room', resting);
  behind?.(show);
  show.add('frame', resting);
  return show;
}

export const resting = (): Pose => ({ x: middle, y: middle });

/** A point on the ring in pixels. The angle is in degrees, clockwise from the top. */
export function spot(angle: number, away: number): { x: number; y: number } {
  const around = (angle / 360) * turn;
  return { x: middle + Math.sin(around) * away * middle, y: middle - Math.cos(around) * away * middle };
}

/** Masks the portrait's area, for parts that would reach into it. */
export const room: Light = {
  width: side,
  height: side,
  color: (x, y) => [255, 255, 255, 255 * clamp((Math.hypot(x, y) - free) * middle)],
};

interface Run {
  picture: string;
  /** Rounds per loop: a whole number, negative for counterclockwise. */
  rounds?: number;
  from?: number;
  away?: number;
  size?: number;
  alpha?: number;
}

/** Light that moves around the frame, and is only visible on it. */
export function runLight(
  show: Show,
  { picture, rounds = 1, from = 0, away = 0.8, size = 0.9, alpha = 0.45 }: Run,
): void {
  show.add(picture, (t) => ({ ...spot(from + (360 * rounds * t) / show.seconds, away), size, alpha }), 'frame');
}

interface Sparks {
  /** The angle, distance and size of each star. */
  spots: readonly (readonly [angle: number, away: number, size: number])[];
}

/** Stars that flash once per loop, one after another. */
export function sparkle(show: Show, { spots }: Sparks): void {
  const length = 0.55 / show.seconds;
  for (const [i, [angle, away, size]] of spots.entries()) {
    const start = (i * 0.382) % 1;
    const star: Role = (t) => {
      const part = ((t / show.seconds - start + 1) % 1) / length;
      if (part > 1) return undefined;
      const power = Math.sin(part * Math.PI) ** 1.5;
      return { ...spot(angle, away), size: size * power, turn: 30 * part, alpha: power };
    };
    show.add('glint', star, 'room');
  }
}

interface Drift {
  pictures: readonly string[];
  count: number;
  /** The range in which they start, in degrees to both sides of the top. */
  from: [number, number];
  /** How far they fly sideways and upwards, relative to half the side. */
  way: [number, number];
  size: [number, number];
  sway?: number;
  /** Turns per loop. */
  spin?: number;
  seed?: number;
}

/** Embers, petals or dust that fly off the frame and fade. */
export function drift(show: Show, { pictures, count, from, way, size, sway = 0.03, spin = 0, seed = 3 }: Drift): void {
  const dice = seeded(seed);
  for (let i = 0; i < count; i++) {
    const angle = (i % 2 ? 1 : -1) * (from[0] + (from[1] - from[0]) * dice());
    const start = 0.74 + 0.14 * dice();
    const [phase, far, large, tilt] = [
      i / count + 0.2 * dice(),
      0.6 + 0.6 * dice(),
      size[0] + (size[1] - size[0]) * dice(),
      dice() * 360,
    ];
    show.add(pictures[i % pictures.length]!, (t) => {
      const age = (t / show.seconds + phase) % 1;
      const from = spot(angle, start);
      const x = from.x + middle * (way[0] * far * age * Math.sign(angle) + sway * Math.sin(age * turn * 2 + i));
      const y = from.y - middle * way[1] * far * age;
      // Fades particles before they reach the portrait.
      const outside = ease(free + 0.05, free + 0.15, Math.hypot(x - middle, y - middle) / middle);
      return {
        x,
        y,
        size: large * (1 - 0.5 * age),
        turn: tilt + 360 * spin * age,
        alpha: outside * Math.min(1, 1.6 * Math.sin(age * Math.PI)),
      };
    });
  }
}
